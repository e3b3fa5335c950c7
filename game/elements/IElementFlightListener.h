// Something in a level that special bolas may fly past. It registers with the ElementFieldHub while it is enabled.
#pragma once

#include <memory>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class BolaElementDefinition;
class BolaView;

class IElementFlightListener {
 public:
  virtual ~IElementFlightListener() = default;
  // Every physics step of the flight: the way of the bola's middle.
  virtual void OnElementFlightSweep(BolaView& bola, Vec3 from, Vec3 to,
                                    const std::shared_ptr<BolaElementDefinition>& element) = 0;
};

}  // namespace Doduva::Bola
