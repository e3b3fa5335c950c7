/*
 * Of the capsules in whose reach the point lies, the one with the smallest gap wins. If the point
 * hangs off it by more than the tolerance, it is drawn in along its line to the limb's axis.
 */
#include "game/rope/loop/VerticalLoopCatch.h"

#include <algorithm>

namespace Doduva::Bola {

using namespace Engine;

std::optional<VerticalLoopCatch::Caught> VerticalLoopCatch::Classify(Vec3 point,
                                                                     std::span<const VerticalLoopCatchCapsule> capsules,
                                                                     float ropeRadius) {
  constexpr float SnapTolerance = 0.01f;  // metres; a rope closer to the limb than this stays as it lies

  const VerticalLoopCatchCapsule* nearest = nullptr;
  float nearestGap = Infinity;
  Vec3 onAxis{};
  for (const VerticalLoopCatchCapsule& capsule : capsules) {
    const Vec3 way = capsule.b - capsule.a;
    const float t = Clamp01(Dot(point - capsule.a, way) / std::max(LengthSquared(way), 1e-12f));
    const Vec3 foot = capsule.a + way * t;
    const float gap = Distance(point, foot) - capsule.radius - ropeRadius;
    // A gap is negative inside the limb, so a sunken point counts too. Of equal gaps the first
    // capsule wins.
    if (t < capsule.tMin || gap > capsule.reach || gap >= nearestGap) continue;
    nearest = &capsule;
    nearestGap = gap;
    onAxis = foot;
  }
  if (!nearest) return std::nullopt;
  if (nearestGap <= SnapTolerance) return Caught{nearest->bone, point};
  // With a radius of 0.05 and a rope of 0.01, a point 0.2 from the axis has a gap of 0.14 and ends
  // 0.06 from the axis.
  return Caught{nearest->bone, onAxis + Normalize(point - onAxis) * (nearest->radius + ropeRadius)};
}

}  // namespace Doduva::Bola
