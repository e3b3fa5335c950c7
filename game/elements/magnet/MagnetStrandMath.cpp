/*
 * Computes the points of one strand as a spiral round the straight line between two ends. Fill
 * builds two axes across the line, then for each point adds a turning offset, whose radius wobbles
 * and shrinks toward the ends, and a slower sway.
 */
#include "game/elements/magnet/MagnetStrandMath.h"

#include "engine/picture/Material.h"
#include "engine/sound/Sound.h"
#include "game/elements/magnet/MagnetTuning.h"

namespace Doduva::Bola {

MagnetStrandMath::Frame MagnetStrandMath::BuildFrame(Vec3 direction) {
  // Needs a unit direction. Near the vertical the cross product with Up would almost vanish, so
  // Right takes its place.
  const Vec3 u = Normalize(Cross(direction, std::abs(direction.y) > 0.99f ? Right : Up));
  return {u, Cross(direction, u)};
}

float MagnetStrandMath::PinEnvelope(float share, float pin) {
  // With a pin of 0.2, a share of 0.1 gives 0.5 and a share of 0.2 is the first to give 1; without
  // a pin it is 1 throughout.
  return pin <= 0 ? 1 : SmoothStep01(std::min(share, 1 - share) / pin);
}

float MagnetStrandMath::Wobble(float angle, float seed) {
  // The weights add up to 1, so the result stays within −1..1.
  return 0.6f * std::sin(seed + 0.7f * angle) + 0.4f * std::sin(1.7f * seed + 1.3f * angle + 1.3f);
}

void MagnetStrandMath::Fill(Vec3 from, Vec3 to, int strand, int strandCount, float time, const MagnetTuning& tuning,
                            std::span<Vec3> points) {
  constexpr float turn = 2 * Pi, leastLength = 0.001f;
  // A single point would make the share below divide by zero.
  if (points.size() < 2) return;
  const Vec3 way = to - from;
  if (Length(way) < leastLength) return void(std::ranges::fill(points, from));

  const auto [u, v] = BuildFrame(Normalize(way));
  const float seed = 1.9f * static_cast<float>(strand);
  // Three strands start 0°, 120° and 240° round the line.
  const float phase = turn * static_cast<float>(strand) / static_cast<float>(std::max(strandCount, 1));
  const float sway = turn * tuning.magnetStrandSwayHz * time, waves = turn * tuning.magnetStrandSwayWaves;
  for (std::size_t i = 0; i < points.size(); ++i) {
    const float share = static_cast<float>(i) / static_cast<float>(points.size() - 1);
    const float twist = turn * tuning.magnetStrandTwistTurns * share;
    const float wobble =
        1 + tuning.magnetStrandWobbleAmp * Wobble(turn * tuning.magnetStrandWobbleHz * time + twist, seed);
    const float radius = wobble * PinEnvelope(share, tuning.magnetStrandPinFraction) *
                         Lerp(tuning.magnetStrandRadiusSource, tuning.magnetStrandRadiusTarget, share);
    const float angle = phase + turn * tuning.magnetStrandScrollSpeed * time + twist;
    const float bend = std::sin(Pi * share) * tuning.magnetStrandSwayAmp;
    points[i] =
        from + way * share + (u * std::cos(angle) + v * std::sin(angle)) * radius +
        (u * std::sin(seed + sway + waves * share) + v * std::cos(0.7f * sway + 1.3f * seed + 0.8f * waves * share)) *
            bend;
  }
  // Without a pin the radius isn't zero at the ends, so they are put in place exactly.
  points.front() = from;
  points.back() = to;
}

}  // namespace Doduva::Bola
