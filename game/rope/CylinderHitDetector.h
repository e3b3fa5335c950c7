// Does a moving rope meet a target's cylinder? Only the base radius counts, whatever the surface's profile.
#pragma once

#include <optional>
#include <span>

#include "game/rope/RopeHitInfo.h"
#include "game/rope/coil/CylinderSurface.h"

namespace Doduva::Bola::Sim {

class CylinderHitDetector {
 public:
  static constexpr float BindableAxialMargin = 0.02f;  // share of the height at each end where no contact counts

  struct SegmentContact {
    float segmentT = 0;  // on the tested segment, 0..1
    float z = 0;         // axial coordinate on the surface
  };
  struct ClosestPoints {
    float s = 0, t = 0;  // places on the first and the second segment, 0..1
  };

  // The first contact of a rope whose nodes move straight from `from` to `to` within one step. `to` and
  // arcCoord have an entry for every node of `from`.
  static std::optional<RopeHitInfo> SweptHit(std::span<const Vec3> from, std::span<const Vec3> to,
                                             std::span<const float> arcCoord, const CylinderSurface& surface,
                                             float ropeRadius);
  static std::optional<SegmentContact> TestSegment(Vec3 a, Vec3 b, const CylinderSurface& surface, float ropeRadius);
  static ClosestPoints ClosestPointsSegmentSegment(Vec3 p1, Vec3 q1, Vec3 p2, Vec3 q2);
};

}  // namespace Doduva::Bola::Sim
