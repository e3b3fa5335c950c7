// How far fire reaches over grass, how large it looks, and how burnt blades shrink.
#pragma once

#include <algorithm>
#include <span>
#include <vector>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class GrassBurnMath {
 public:
  // Whatever their heights, as the others.
  static float HorizontalSqrDistance(Vec3 a, Vec3 b) { return LengthSquared(Flat(a - b)); }
  static bool WithinLandingCircle(Vec3 landing, Vec3 center, float radius, float margin) {
    return WithinSpread(landing, center, std::max(radius, 0.0f) + std::max(margin, 0.0f));
  }
  static bool WithinSpread(Vec3 from, Vec3 to, float spreadRadius) {
    const float reach = std::max(spreadRadius, 0.0f);
    return HorizontalSqrDistance(from, to) <= reach * reach;
  }
  // The others that a fire at one of the places spreads to, in order.
  static std::vector<std::size_t> CollectSpreadTargets(std::span<const Vec3> centers, std::size_t self,
                                                       float spreadRadius) {
    std::vector<std::size_t> found;
    for (std::size_t i = 0; i < centers.size(); ++i)
      if (i != self && WithinSpread(centers[self], centers[i], spreadRadius)) found.push_back(i);
    return found;
  }

  static float BladeShrink01(float elapsed, float seconds) {  // 1 .. 0
    const float left = seconds <= 0 ? 0 : 1 - Clamp01(elapsed / seconds);
    return left * left;
  }
  static float FireScale(float radius, float referenceRadius, Vec2 range) {
    return std::max(std::min(referenceRadius <= 0 ? 1 : radius / referenceRadius, range.y), range.x);
  }
};

}  // namespace Doduva::Bola
