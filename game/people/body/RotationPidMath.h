// Differences of two rotations as rotation vectors: unit axis × radians, in the world.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::ActiveRagdoll {

class RotationPidMath {
 public:
  static constexpr float AngleEpsilonDeg = 1e-4f;  // smaller turns count as none

  static Vec3 ShortestArcError(Quat current, Quat target);                            // turns current into target
  static Vec3 AngularVelocityRad(Quat prev, Quat cur, float dt, float maxMagnitude);  // rad/s; zero for dt ≤ 0
  static bool IsFinite(Vec3 v) { return Engine::IsFinite(v); }
};

}  // namespace Doduva::ActiveRagdoll
