/*
 * Projects bodies and boxes to screen rectangles, and turns rectangles that keep clear of each
 * other into compatibility bits. FillIn goes over the slots twice because a mask is measured
 * against the rectangles of all slots, so these must be complete first. Values already given stay.
 */
#include "game/gimmicks/hiding/CamoSlotMath.h"

#include "game/gimmicks/hiding/CamoSlot.h"
#include "game/view/camera/LevelFraming.h"

namespace Doduva {

namespace {
constexpr Vec4 WholeScreen{-1, 1, -1, 1};

Vec4 Union(Vec4 a, Vec4 b) { return {std::min(a.x, b.x), std::max(a.y, b.y), std::min(a.z, b.z), std::max(a.w, b.w)}; }
// Rectangles that just touch don't overlap.
bool Overlap(Vec4 a, Vec4 b) { return a.x < b.y && b.x < a.y && a.z < b.w && b.z < a.w; }
}  // namespace

void CamoSlotMath::FillIn(std::span<CamoSlot> slots) {
  constexpr float radius = LevelFraming::EnemyBodyRadius, height = LevelFraming::EnemyHeight;
  for (CamoSlot& slot : slots) {
    if (slot.screenRect != Vec4()) continue;
    // The body is a capsule along its own up, with its end points a radius in from feet and head.
    // Somebody laid flat by his angles so gets a wide rectangle.
    const Vec3 up = Euler(slot.eulerAngles) * Up;
    slot.screenRect =
        BodyScreenRect(slot.footPosition + up * radius, slot.footPosition + up * (height - radius), radius);
  }
  for (CamoSlot& slot : slots) {
    if (slot.compatibilityMask != 0) continue;
    // Bit i stands for slot i, and a slot's own bit stays clear: slot 0, clear of 1 and 3 but not
    // of 2, gets binary 1010. The shift needs fewer than 33 slots.
    for (std::size_t i = 0; i < slots.size(); ++i)
      if (&slots[i] != &slot && !Overlap(slot.screenRect, slots[i].screenRect)) slot.compatibilityMask |= 1u << i;
  }
}

Vec4 CamoSlotMath::PointScreenRect(Vec3 p, float radius) {
  constexpr float least = 1e-4f;
  const float depth = LevelFraming::Depth(p);
  const float halfWidth = LevelFraming::VisibleHalfWidth(depth, LevelFraming::NarrowHalfWidthPerDepth),
              halfHeight = LevelFraming::VisibleHalfWidth(depth, LevelFraming::TanHalfFov);
  // There is no usable width to divide by, so the point claims the whole screen.
  if (halfWidth <= least || halfHeight <= least) return WholeScreen;
  const float x = p.x / halfWidth, y = (p.y - LevelFraming::CameraPos.y) / halfHeight;
  return {x - radius / halfWidth, x + radius / halfWidth, y - radius / halfHeight, y + radius / halfHeight};
}

Vec4 CamoSlotMath::BodyScreenRect(Vec3 endA, Vec3 endB, float radius) {
  return Union(PointScreenRect(endA, radius), PointScreenRect(endB, radius));
}

Vec4 CamoSlotMath::BoundsScreenRect(const Bounds& bounds) {
  // Inside out, so that the first corner replaces it entirely.
  Vec4 rect{Infinity, -Infinity, Infinity, -Infinity};
  for (const float x : {-1.0f, 1.0f})
    for (const float y : {-1.0f, 1.0f})
      for (const float z : {-1.0f, 1.0f}) {
        const Vec3 corner = bounds.center + bounds.extents * Vec3(x, y, z);
        if (LevelFraming::Depth(corner) <= 0.001f) return WholeScreen;
        rect = Union(rect, PointScreenRect(corner, 0));
      }
  return rect;
}

bool CamoSlotMath::SegmentIntersectsAabb(Vec3 p0, Vec3 p1, const Bounds& box) {
  float from = 0, to = 1;  // shares of the segment that are still inside
  const Vec3 way = p1 - p0, low = box.Min() - p0, high = box.Max() - p0;
  for (int axis = 0; axis < 3; ++axis) {
    // Parallel to these two faces: the segment is between them all along or never, and there is
    // nothing to divide by.
    if (std::abs(way[axis]) < 1e-6f) {
      if (low[axis] > 0 || high[axis] < 0) return false;
      continue;
    }
    // Where the segment crosses both faces. A box from 2 to 4 along a way of 10 leaves the shares
    // 0.2 to 0.4.
    const float a = low[axis] / way[axis], b = high[axis] / way[axis];
    from = std::max(from, std::min(a, b));
    to = std::min(to, std::max(a, b));
  }
  return from <= to;
}

bool CamoSlotMath::CapsuleIntersectsAabb(Vec3 a, Vec3 b, float radius, const Bounds& box) {
  // The box grows by the radius and the capsule shrinks to its middle line. The grown corners stay
  // square, so this reaches slightly further there than a round capsule.
  return SegmentIntersectsAabb(a, b, {box.center, box.extents + Vec3(std::max(radius, 0.0f))});
}

}  // namespace Doduva
