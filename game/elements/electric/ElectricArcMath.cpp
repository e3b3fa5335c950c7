/*
 * Works out the points of a jagged arc and the stretch of rope that it crosses, from nothing but
 * the arguments. A seed goes through NextSeed before each draw, and Unit01 or UnitSigned turns its
 * low 24 bits into a number.
 */
#include "game/elements/electric/ElectricArcMath.h"

namespace Doduva::Bola {

// A xorshift step. Zero would stay zero through the shifts, so it is replaced by 1 on the way in
// and out.
std::uint32_t ElectricArcMath::NextSeed(std::uint32_t seed) {
  seed = std::max(seed, 1u);
  seed ^= seed << 13;
  seed ^= seed >> 17;
  seed ^= seed << 5;
  return std::max(seed, 1u);
}

void ElectricArcMath::BuildArc(Vec3 a, Vec3 b, Vec3 viewDirection, float amplitude, std::uint32_t seed, float waveMix,
                               std::span<Vec3> points) {
  const Vec3 way = b - a;
  const float length = Length(way);
  if (length < 1e-5f) return std::fill(points.begin(), points.end(), a);

  const Vec3 direction = way / length;
  // The cross product vanishes when the arc points along the view. Up, then Right, stand in, so
  // that Normalize gets a usable vector.
  Vec3 side = Cross(direction, viewDirection);
  for (const Vec3 other : {Up, Right})
    if (LengthSquared(side) < 1e-6f) side = Cross(direction, other);
  side = Normalize(side);
  const Vec3 normal = Normalize(Cross(direction, side));

  const float mix = Clamp01(waveMix);
  float phases[4] = {};
  if (mix > 0)
    for (float& phase : phases) phase = 2 * Pi * Unit01(seed = NextSeed(seed));
  // The weights 0.6 and 0.4 add up to 1, so a swing stays within -1..1 like a single random joint
  // does.
  const auto swing = [&](float turn, float first, float second) {
    return 0.6f * std::sin(2 * turn + first) + 0.4f * std::sin(4.6f * turn + second);
  };
  const auto segments = static_cast<float>(points.size() - 1);
  for (std::size_t i = 1; i + 1 < points.size(); ++i) {
    const float share = static_cast<float>(i) / segments, turn = Pi * share;
    const float u = LerpUnclamped(UnitSigned(seed = NextSeed(seed)), swing(turn, phases[0], phases[1]), mix);
    const float v = LerpUnclamped(UnitSigned(seed = NextSeed(seed)), swing(turn, phases[2], phases[3]), mix);
    // The sine is 0 at both ends and 1 halfway, so the arc bulges in the middle and still meets a
    // and b.
    points[i] = a + way * share + (side * u + normal * (0.4f * v)) * (std::sin(turn) * amplitude);
  }
  points.front() = a;
  points.back() = b;
}

std::optional<ElectricArcMath::Span> ElectricArcMath::PickSpan(int pointCount, float span01, std::uint32_t seed) {
  // With 11 points and a share of 0.5, last is 10, length 5 and free 5. A draw of 0.5 gives start
  // 3, hence the span 3..8. The length is at least 1, so a and b differ.
  if (pointCount <= 1) return std::nullopt;
  const int last = pointCount - 1, length = std::max(RoundToInt(Clamp01(span01) * static_cast<float>(last)), 1),
            free = last - length;
  const int start = Clamp(static_cast<int>(Unit01(seed) * static_cast<float>(free + 1)), 0, free);
  return Span{start, start + length};
}

}  // namespace Doduva::Bola
