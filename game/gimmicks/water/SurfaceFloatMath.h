// What water does to the parts of a body that floats in it.
#pragma once

#include <algorithm>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

class SurfaceFloatMath {
 public:
  // m/s² upward, of a spring and damper that lift a part to a height; nothing pulls it down.
  static float BuoyancyAccel(float partY, float targetY, float verticalSpeed, float stiffness, float damping,
                             float maxAccel) {
    const float below = targetY - partY;
    if (below <= 0) return 0;
    return Clamp(below * stiffness - verticalSpeed * damping, 0.0f, std::max(maxAccel, 0.0f));
  }

  // 0 at the surface, 1 from that depth on.
  static float SubmersionFactor(float partY, float surfaceY, float fullDepth) {
    return Clamp01((surfaceY - partY) / std::max(fullDepth, 0.01f));
  }
};

}  // namespace Doduva
