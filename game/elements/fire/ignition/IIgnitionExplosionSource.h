// Something whose explosion lights what is near it.
#pragma once

#include "engine/base/Maths.h"
#include "engine/core/Event.h"
#include "game/Names.h"

namespace Doduva::Bola {

class IIgnitionExplosionSource {
 public:
  virtual ~IIgnitionExplosionSource() = default;
  virtual Event<Vec3>& Exploded() = 0;  // with its centre
};

}  // namespace Doduva::Bola
