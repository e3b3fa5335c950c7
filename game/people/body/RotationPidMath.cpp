/*
 * Writes the turn between two orientations as axis times angle; divided by the time step and
 * capped, it is an angular velocity.
 */
#include "game/people/body/RotationPidMath.h"

namespace Doduva::ActiveRagdoll {

Vec3 RotationPidMath::ShortestArcError(Quat current, Quat target) {
  const Quat turn = target * glm::conjugate(current);
  // q and -q are the same rotation; the one with w ≥ 0 turns by 180° at most.
  const Vec3 axis = turn.w < 0 ? -Vec3(turn.x, turn.y, turn.z) : Vec3(turn.x, turn.y, turn.z);
  const float sine = Length(axis);  // of half the angle
  const float angle = 2 * std::atan2(sine, std::abs(turn.w));
  if (!(angle * RadToDeg >= AngleEpsilonDeg)) return {};  // also what isn't a number
  return axis * (angle / sine);
}

Vec3 RotationPidMath::AngularVelocityRad(Quat prev, Quat cur, float dt, float maxMagnitude) {
  if (dt <= 0) return {};
  return ClampLength(ShortestArcError(prev, cur) / dt, maxMagnitude);
}

}  // namespace Doduva::ActiveRagdoll
