/*
 * Works out how frost, shards and glitter look at a given moment, from a profile, a time and
 * lengths. Nothing is stored here: callers keep the clocks and the revealed length and pass them
 * in. Each divisor taken from a profile or caller has a lower bound, so a zero there gives an
 * abrupt change instead of a division by zero.
 */
#include "game/elements/ice/IceBolaLookFeature.h"

#include "game/elements/ice/BolaIceLookProfile.h"

namespace Doduva::Bola {

float IceBolaLookFeature::FrostOpacity(const BolaIceLookProfile& look, float secondsSinceBound) {
  if (!look.frostMaterial || secondsSinceBound < 0) return 0;
  // With the defaults, 0.25 s gives a share of 0.5; during the hold it is 1 or more; at 2.1 s left
  // is −0.4 and the share 0.5 again, so the opacity is 0.45. It is gone at 2.5 s.
  const float grow = std::max(look.frostGrowSeconds, 0.01f), left = grow + look.frostHoldSeconds - secondsSinceBound;
  const float share =
      secondsSinceBound <= grow ? secondsSinceBound / grow : 1 + left / std::max(look.frostFadeSeconds, 0.05f);
  return SmoothStep01(share) * Clamp01(look.frostOpacity);
}

float IceBolaLookFeature::FrostWidth(const BolaIceLookProfile& look, float secondsSinceBound) {
  // Fast at first, then slower: halfway through, rest is 0.5 and the width has come 0.75 of the
  // way, from 0.05 to 0.125 m by default.
  const float rest = 1 - Clamp01(secondsSinceBound / std::max(look.frostGrowSeconds, 0.01f));
  return Lerp(look.frostStartWidth, look.frostWidth, 1 - rest * rest);
}

// ---- Shards

float IceBolaLookFeature::ShardCenterDistance(const BolaIceLookProfile& look, int index, float startClear) {
  const float first = std::max(startClear, 0.0f) + look.dragShardEndMargin + look.dragShardLength / 2;
  return first + std::max(look.dragShardSpacing, 0.01f) * static_cast<float>(index);
}

int IceBolaLookFeature::ShardCount(const BolaIceLookProfile& look, float length, float startClear, float endClear,
                                   int max) {
  // Between the middles of the first and the last possible shard. A line of 1 m with no clearance
  // leaves 1 − 0.055 − 0.055 = 0.89 m by default, so 8 steps of 0.1 m and 9 shards.
  const float room = length - ShardCenterDistance(look, 0, endClear) - ShardCenterDistance(look, 0, startClear);
  if (max < 1 || length <= 0 || room < 0) return 0;
  return std::min(static_cast<int>(room / std::max(look.dragShardSpacing, 0.01f)) + 1, max);
}

float IceBolaLookFeature::AdvanceReveal(float revealed, float target, float speed, float seconds) {
  // Only growth is limited by speed. When the line gets shorter, the reveal drops to the new
  // target at once.
  return std::max(std::min(target, revealed + std::max(speed, 0.0f) * std::max(seconds, 0.0f)), 0.0f);
}

float IceBolaLookFeature::ShardAppearScale(float age, float appearSeconds) {
  if (age <= 0) return 0;
  // Runs from −1 to 0. Halfway, at −0.5, the scale is 1 − 0.338 + 0.425, about 1.09; it ends at
  // exactly 1.
  const float left = std::min(age / std::max(appearSeconds, 0.01f), 1.0f) - 1;
  return 1 + 2.70158f * left * left * left + 1.70158f * left * left;
}

float IceBolaLookFeature::ShardFlash(float age, float appearSeconds) {
  return age <= 0 ? 0 : Clamp01(1 - age / std::max(appearSeconds, 0.01f));
}

// ---- Glitter

float IceBolaLookFeature::SparkleCenter(const BolaIceLookProfile& look, float length, float clock) {
  if (length <= 0 || look.dragSparkleSpeed <= 0) return -Infinity;
  const float band = std::max(look.dragSparkleBand, 0.01f);
  // The band starts and ends its run off the line, so it never pops up on it. On 1 m the defaults
  // give a cycle of 0.25 + 0.28 + 1 = 1.53 m, and the center goes from −0.14 to 1.39.
  return Repeat(look.dragSparkleSpeed * clock, std::max(look.dragSparkleGap, 0.0f) + 2 * band + length) - band;
}

float IceBolaLookFeature::SparkleBoost(float distance, float center, float band) {
  return 1 - SmoothStep01(std::abs(distance - center) / std::max(band / 2, 0.005f));
}

float IceBolaLookFeature::TwinkleAlpha(float clock, float period, float phase01) {
  constexpr float lit = 0.4f;  // share of each period
  const float passed = Repeat(clock / std::max(period, 0.05f) + phase01, 1);
  // One half wave in the lit part, brightest at 0.2 of the period, so it comes and goes without a
  // jump.
  return passed < lit ? std::sin(Pi * passed / lit) : 0;
}

float IceBolaLookFeature::Hash01(int i, int salt) {
  // Unsigned, so that the products may wrap round; signed overflow would be undefined.
  std::uint32_t a = static_cast<std::uint32_t>(i) * 374761393u + static_cast<std::uint32_t>(salt) * 668265263u;
  a ^= a >> 13;
  a *= 1274126177u;
  // Both operands fit in 24 bits, so the result stays below 1 and the float holds it exactly.
  return static_cast<float>((a & 0xFFFFFF) ^ (a >> 16)) / 16777216.0f;
}

}  // namespace Doduva::Bola
