#pragma once

#include "engine/base/Maths.h"
#include "game/rope/coil/WrapAxisMode.h"

namespace Doduva::Bola::Sim {

class WrapAxisResolver {
 public:
  // The axis a wrap should have; world up for a zero spin axis.
  static Engine::Vec3 Resolve(Engine::Vec3 spinAxis, WrapAxisMode mode);
};

}  // namespace Doduva::Bola::Sim
