// Bends an arm or a leg so that its end reaches a point.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::ActiveRagdoll {

class TwoBoneIkMath {
 public:
  static constexpr float Eps = 1e-5f;  // m

  // Turns in the world. Put the lower one on first, lower = lowerDelta × lower, and then the upper one,
  // upper = upperDelta × upper, which carries the lower bone along.
  struct Turns {
    Quat upperDelta, lowerDelta;
  };
  // From root a (shoulder, hip) over b (elbow, knee) to the end c. The hint is a direction that matters only
  // for a straight limb: it bends in the plane of the upper bone and the hint. Out of reach it stretches.
  static Turns Solve(Vec3 a, Vec3 b, Vec3 c, Vec3 target, Vec3 poleHint);
};

}  // namespace Doduva::ActiveRagdoll
