// Where the sea begins beside a shore, and what splashes there. The shore is an upright plane: its normal points out to
// sea, its distance is measured along that.
#pragma once

#include <algorithm>
#include <cmath>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

class WaterSplashMath {
 public:
  static bool IsOverWater(Vec3 position, Vec3 shoreNormal, float shoreDistance) {
    return Dot(position, shoreNormal) > shoreDistance;
  }
  static Vec3 ShoreNormal(Vec3 roughly) {  // level and of length 1
    return LengthSquared(Flat(roughly)) < 1e-4f ? Right : Normalize(Flat(roughly));
  }

  static bool CrossedSurface(float previousY, float currentY, float surfaceY) {  // either way
    return (previousY > surfaceY && currentY <= surfaceY) || (previousY < surfaceY && currentY >= surfaceY);
  }
  static float SplashScale(float verticalSpeed, float minSpeed, float fullSpeed, float minScale, float maxScale) {
    return Lerp(minScale, maxScale, (std::abs(verticalSpeed) - minSpeed) / std::max(fullSpeed - minSpeed, 0.01f));
  }
};

}  // namespace Doduva
