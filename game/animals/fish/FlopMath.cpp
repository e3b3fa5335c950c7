/*
 * Timing, direction and strength of a kick, worked out from random numbers that the caller draws.
 */
#include "game/animals/fish/FlopMath.h"

namespace Doduva {

float FlopMath::NextInterval(float baseInterval, float jitter, float random01) {
  // 0.45 s with a jitter of 0.35 gives 0.29 to 0.61 s.
  return std::max(baseInterval * (1 + Clamp01(jitter) * (2 * Clamp01(random01) - 1)), 0.02f);
}

Vec3 FlopMath::ResolveBias(Vec3 current, Vec3 anchor, Vec3 defaultBias, float maxDrift) {
  const Vec3 back = Flat(anchor - current);
  return maxDrift > 0 && Length(back) > maxDrift ? Normalize(back) : defaultBias;
}

Vec3 FlopMath::Impulse(float upSpeed, float lateralSpeed, Vec3 biasDirection, float spread01, float random01) {
  const Vec3 bias = Normalize(Flat(biasDirection));
  if (lateralSpeed <= 0 || bias == Zero) return Up * upSpeed;
  // A spread of 0.55 mixes at most 0.55 sideways with 0.45 ahead, about 51° off the bias.
  const float side = Clamp01(spread01) * (2 * Clamp01(random01) - 1);
  const Vec3 left{-bias.z, 0, bias.x};
  return Up * upSpeed + Normalize(bias * (1 - std::abs(side)) + left * side) * lateralSpeed;
}

}  // namespace Doduva
