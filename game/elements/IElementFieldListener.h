// Something in a level that reacts to where special bolas bind and land, wherever that is. It registers with the
// ElementFieldHub while it is enabled.
#pragma once

#include <memory>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class BolaElementDefinition;
class BolaView;

class IElementFieldListener {
 public:
  virtual ~IElementFieldListener() = default;
  // The element is never null. Once a throw, when the rope is wound up,
  virtual void OnElementBindReaction(BolaView& /*bola*/, Vec3 point,
                                     const std::shared_ptr<BolaElementDefinition>& element) {
    OnElementReached(point, element);
  }
  // or when it has missed: midway between the weights.
  virtual void OnElementLanded(BolaView& /*bola*/, Vec3 point, const std::shared_ptr<BolaElementDefinition>& element) {
    OnElementReached(point, element);
  }
  // Either, for those to whom it is all one.
  virtual void OnElementReached(Vec3 /*point*/, const std::shared_ptr<BolaElementDefinition>& /*element*/) {}
};

}  // namespace Doduva::Bola
