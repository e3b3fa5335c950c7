// The ground as the picture shows it on a narrow phone: metres ahead of the camera, and to its right.
#pragma once

#include "engine/base/FieldList.h"
#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

struct GroundFrame {
  Vec3 origin{}, forward{0, 0, 1}, right{1, 0, 0};  // level; the origin lies below the camera
  float verticalFovDeg = 60;

  static GroundFrame Current();  // of the main camera

  float Depth(Vec3 point) const { return Dot(forward, point - origin); }
  float Lateral(Vec3 point) const { return Dot(right, point - origin); }
  Vec3 PointAt(float lateral, float depth) const { return origin + right * lateral + forward * depth; }
  float HalfWidth(float depth) const;  // that is seen there
};

// That part of it to which somebody keeps.
struct GroundArea {
  float depthMin = 5.3f, depthMax = 15;  // m
  float safeFraction = 0.8f;             // of the half width that is seen
  float bodyRadius = 0.25f;              // m less, to both sides
  FIELDS(depthMin, depthMax, safeFraction, bodyRadius)

  float HalfWidth(const GroundFrame& frame, float depth) const;
  Vec3 Nearest(const GroundFrame& frame, Vec3 point) const;  // within it, on the ground
  Vec3 WayBack(const GroundFrame& frame, Vec3 point) const { return Flat(Nearest(frame, point) - point); }
  bool Contains(const GroundFrame& frame, Vec3 point) const { return LengthSquared(WayBack(frame, point)) < 1e-6f; }
};

}  // namespace Doduva
