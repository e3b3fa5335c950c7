// Something on a target that reacts when a special bola has wrapped it up.
#pragma once

#include <memory>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class BolaElementDefinition;

class IElementBindReceiver {
 public:
  virtual ~IElementBindReceiver() = default;
  virtual void OnElementBindReaction(const std::shared_ptr<BolaElementDefinition>& element, Vec3 point) = 0;
};

}  // namespace Doduva::Bola
