// How bicycles lean, turn and see each other coming.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

class BicycleWanderMath {
 public:
  static float LeanDeg(float speed, float yawRateRadPerSec, float maxDeg);  // to the right while it turns there

  // The fastest that still turns round within that width.
  static float TurnLimitedSpeed(float halfWidth, float yawRateMaxRadPerSec, float minSpeed);

  // Where the other one will be, as seen from here, when they are closest: now, within the horizon or at its end.
  struct Approach {
    Vec3 offset{};  // m, level
    float seconds = 0;
  };
  static Approach ClosestApproach(Vec3 offset, Vec3 relativeVelocity, float horizon);
};

}  // namespace Doduva
