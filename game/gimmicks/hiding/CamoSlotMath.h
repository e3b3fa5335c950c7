// Where hidden people stand on the screen, and who would hide whom. On the screen of LevelFraming.
#pragma once

#include <span>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

struct CamoSlot;

class CamoSlotMath {
 public:
  static void FillIn(std::span<CamoSlot> slots);  // rectangles and masks that a level has left out

  // Rectangles are left, right, bottom and top.
  static Vec4 PointScreenRect(Vec3 p, float radius);  // the whole screen for a point beside or behind the camera
  static Vec4 BodyScreenRect(Vec3 endA, Vec3 endB, float radius);
  static Vec4 BoundsScreenRect(const Bounds& bounds);

  static bool SegmentIntersectsAabb(Vec3 p0, Vec3 p1, const Bounds& box);
  static bool CapsuleIntersectsAabb(Vec3 a, Vec3 b, float radius, const Bounds& box);
};

}  // namespace Doduva
