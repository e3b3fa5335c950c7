/*
 * Spreads points over a box of water without chance, so the same input gives the same points.
 * Around fills a disc about an origin and drops what misses the water; AllOver lays a zigzag row
 * over the whole surface.
 */
#include "game/gimmicks/water/WaterSparks.h"

namespace Doduva {

bool WaterSparks::IsAbove(const Bounds& water, Vec3 point) {
  return water.Contains({point.x, water.center.y, point.z});
}

// Sunflower seeds: each a golden angle on from the last.
std::vector<Vec3> WaterSparks::Around(const Bounds& water, Vec3 origin, float reach, int count) {
  constexpr float goldenAngle = 2.3999631f;
  if (count < 1) return {};
  // Reaches the corner farthest from the origin, so the disc covers all of the water.
  const float farthest = Length(Flat(glm::abs(origin - water.center) + water.extents));
  const float radius = reach > 0 ? std::min(reach, farthest) : farthest;
  const auto pick = [&](int candidates) {
    std::vector<Vec3> on;
    for (int i = 0; i < candidates && static_cast<int>(on.size()) < count; ++i) {
      const float seed = static_cast<float>(i), angle = seed * goldenAngle;
      // The root gives each candidate an equal share of the area. Of 24 in a radius of 6 m the
      // first lies at 0.87 m, the last at 5.94.
      const float out = radius * std::sqrt((seed + 0.5f) / static_cast<float>(candidates));
      const Vec3 at = origin + Vec3(std::cos(angle), 0, std::sin(angle)) * out;
      if (IsAbove(water, at)) on.push_back(at);
    }
    return on;
  };

  std::vector<Vec3> found = pick(count * 2);
  if (static_cast<int>(found.size()) >= count) return found;
  const float share = static_cast<float>(found.size()) / static_cast<float>(count * 2);
  constexpr int mostPerSpark = 8;
  // If 6 of 24 hit when 12 are wanted, the share is 0.25 and 49 candidates are tried. The floor of
  // 1/8 also covers a share of 0.
  const float needed = std::ceil(static_cast<float>(count) / std::max(share, 1.0f / mostPerSpark));
  return pick(std::min(count * mostPerSpark, static_cast<int>(needed) + 1));
}

// In a row along the longer side, to and fro across it.
std::vector<Vec3> WaterSparks::AllOver(const Bounds& water) {
  constexpr float areaPerSpark = 4, edge = 0.15f, goldenRatio = 0.618034f;  // m²; m
  const Vec3 size = water.Size(), half = water.extents - glm::min(water.extents * 0.4f, Vec3(edge));
  // A pool of 4 by 6 m gets 1 + 6 = 7.
  const int count = std::min(1 + static_cast<int>(size.x * size.z / areaPerSpark), MaxLit);
  const bool alongZ = size.z >= size.x;
  std::vector<Vec3> all;
  for (int i = 0; i < count; ++i) {
    const float along = count > 1 ? 2 * static_cast<float>(i) / static_cast<float>(count - 1) - 1 : 0;
    // The fraction of golden ratio steps scatters the points across without a repeating pattern.
    const float step = 0.5f + static_cast<float>(i + 1) * goldenRatio;
    const float across = count > 1 ? 2 * (step - std::floor(step)) - 1 : 0;
    all.push_back(water.center + half * (alongZ ? Vec3(across, 0, along) : Vec3(along, 0, across)));
    all.back().y = water.Max().y;
  }
  return all;
}

}  // namespace Doduva
