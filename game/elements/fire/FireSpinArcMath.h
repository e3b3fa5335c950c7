// The arc that a spinning weight has just flown.
#pragma once

#include <span>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class FireSpinArcMath {
 public:
  // Degrees that it turns in so many seconds, at most the maximum; 0 when that is less than the minimum.
  static float SweepDegrees(float omegaRadPerSec, float arcSeconds, float maxDegrees, float minDegrees);

  // Points from the weight backwards along its circle, as many as there is room for; false when there is no arc.
  static bool BuildTrailingArc(Vec3 center, Vec3 weight, Vec3 axis, float omegaRadPerSec, float sweepDegrees,
                               std::span<Vec3> points);
};

}  // namespace Doduva::Bola
