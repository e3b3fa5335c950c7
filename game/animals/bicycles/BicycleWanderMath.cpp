/*
 * Plain arithmetic on level ground for leaning, turning and passing, with nothing kept between
 * calls.
 */
#include "game/animals/bicycles/BicycleWanderMath.h"

namespace Doduva {

float BicycleWanderMath::LeanDeg(float speed, float yawRateRadPerSec, float maxDeg) {
  constexpr float gravity = 9.81f;
  return Clamp(std::atan(speed * yawRateRadPerSec / gravity) * RadToDeg, -maxDeg, maxDeg);
}

float BicycleWanderMath::TurnLimitedSpeed(float halfWidth, float yawRateMaxRadPerSec, float minSpeed) {
  // Half of halfWidth serves as the turning radius, so 2 m at 2 rad/s allows 2 m/s; minSpeed wins
  // even where that is too fast for the width.
  return std::max(minSpeed, halfWidth * 0.5f * yawRateMaxRadPerSec);
}

BicycleWanderMath::Approach BicycleWanderMath::ClosestApproach(Vec3 offset, Vec3 relativeVelocity, float horizon) {
  const Vec3 from = Flat(offset), velocity = Flat(relativeVelocity);
  const float squared = LengthSquared(velocity);
  // Without relative motion the offset stays as it is now; a closest point already past clamps to
  // 0 s.
  const float seconds = squared > 1e-6f ? Clamp(-Dot(from, velocity) / squared, 0.0f, std::max(horizon, 0.0f)) : 0;
  return {from + velocity * seconds, seconds};
}

}  // namespace Doduva
