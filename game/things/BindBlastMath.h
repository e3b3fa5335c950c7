// What a blast does to a body: weaker with the distance, outward and up.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class BindBlastMath {
 public:
  static float Falloff(float distance, float radius) { return radius > 0 ? Clamp01(1 - distance / radius) : 0; }
  // m/s that it adds. A body straight above or below the centre goes the fallback's level way.
  static Vec3 Velocity(Vec3 center, Vec3 point, float radius, float speed, float upSpeed, Vec3 fallbackHorizontal);
};

}  // namespace Doduva::Bola
