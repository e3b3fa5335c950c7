/*
 * Turns the heading by a random yaw and throws the rider that way, with a fixed lift.
 */
#include "game/animals/riding/RiderEjection.h"

#include "engine/base/Random.h"
#include "game/animals/riding/RagdollMountRider.h"

namespace Doduva {

void RiderEjection::Eject(RagdollMountRider* rider, Vec3 heading) const {
  if (!rider) return;
  const float yaw = Random::Range(-ejectYawRandomDeg, ejectYawRandomDeg);
  // A heading straight up or down has no level part, so world forward replaces it.
  const Vec3 way = AngleAxis(yaw, Up) * DirectionOr(Flat(heading), Forward);
  rider->ThrowOff(way * ejectForwardSpeed + Up * ejectUpSpeed, ejectTumbleDegPerSec);
}

}  // namespace Doduva
