// Jagged arcs and the seeds that they are drawn from: the same seed gives the same arc.
#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class ElectricArcMath {
 public:
  static constexpr int MinSegments = 2, MaxSegments = 16;
  static int ClampSegments(int segments) { return Clamp(segments, MinSegments, MaxSegments); }

  static std::uint32_t NextSeed(std::uint32_t seed);
  static float Unit01(std::uint32_t seed) { return static_cast<float>(seed & 0xFFFFFF) / 16777216.0f; }
  static float UnitSigned(std::uint32_t seed) { return Unit01(seed) * 2 - 1; }

  // Fills all points from a to b. It swings out across the view by up to the amplitude (m), less toward the viewer.
  // waveMix: 0 bends every joint by itself, 1 makes one large swing.
  static void BuildArc(Vec3 a, Vec3 b, Vec3 viewDirection, float amplitude, std::uint32_t seed, float waveMix,
                       std::span<Vec3> points);

  struct Span {
    int a = 0, b = 0;
  };
  // A piece of a line of so many points, as long as that share of it; none for a single point.
  static std::optional<Span> PickSpan(int pointCount, float span01, std::uint32_t seed);
};

}  // namespace Doduva::Bola
