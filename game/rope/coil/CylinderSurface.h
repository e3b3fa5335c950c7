// The one shape that every bola target offers to the rope: a straight solid along an axis, of constant
// or varying radius, round, elliptic or with a radius of its own in every direction.
//
// Copies share their rows with the owner of the target, who may rewrite them in place as the body moves;
// Snapshot() keeps a shape as it is now. Axial coordinates run from 0 at the base point to the height.
#pragma once

#include <memory>
#include <vector>

#include "engine/base/Maths.h"

namespace Doduva::Bola::Sim {

using Engine::Vec3;

// A row of numbers that a surface and its owner share; the owner keeps it as a shared_ptr<std::vector<float>>.
using SharedRow = std::shared_ptr<const std::vector<float>>;

struct CylinderSurface {
  Vec3 basePoint{};     // middle of the bottom end, world
  Vec3 axis{0, 1, 0};   // unit, from the bottom end to the top end
  float radius = 0;     // base radius; the only one that hits and reach go by
  float height = 0;     // along the axis
  SharedRow profileZ;   // ascending axial coordinates of the profile; unset without one
  SharedRow profileR;   // radius there: all round, at the side of an ellipse, or the mean of the polar table
  SharedRow profileR2;  // radius at the front of an ellipse; set for elliptic surfaces only
  Vec3 refU{};          // across the axis: the side of an ellipse, angle 0 of the polar table; else zero
  Vec3 refV{};          // axis × refU: the front of an ellipse, a quarter turn of the polar table; else zero
  SharedRow polarR;     // polarThetaBins radii for each profile row, from refU toward refV
  int polarThetaBins = 0;

  CylinderSurface() = default;
  // The axis needn't be a unit vector; a zero one becomes world up.
  CylinderSurface(Vec3 basePoint, Vec3 axis, float radius, float height);
  // Rows that don't fit together are dropped, which leaves a plainer surface.
  CylinderSurface(Vec3 basePoint, Vec3 axis, float radius, float height, SharedRow zBreaks, SharedRow radii);
  CylinderSurface(Vec3 basePoint, Vec3 axis, float radius, float height, SharedRow zBreaks, SharedRow sideRadii,
                  SharedRow frontRadii, Vec3 bodyRight);
  CylinderSurface(Vec3 basePoint, Vec3 axis, float radius, float height, SharedRow zBreaks, SharedRow meanRadii,
                  SharedRow polarRadii, int thetaBins, Vec3 refU);

  // Far below any level: no rope meets it, and one that was being wound round it falls.
  static CylinderSurface OutOfReach() { return {{0, -10000, 0}, {0, 1, 0}, 0.001f, 0.001f}; }
  bool IsOutOfReach() const { return basePoint.y <= -10000; }

  CylinderSurface Snapshot() const;  // with rows of its own

  bool IsElliptic() const { return profileR2 != nullptr; }
  bool IsPolar() const { return polarR != nullptr; }
  int ProfileCount() const { return profileZ ? static_cast<int>(profileZ->size()) : 0; }
  float ProfileZAt(int row) const { return (*profileZ)[row]; }

  float RadiusAt(float z) const;  // of the profile: the side of an ellipse, the mean of a polar table
  float FrontRadiusAt(float z) const;
  float MeanRadiusAt(float z) const;
  float RadiusAt(float z, Vec3 direction) const;  // direction: unit, across the axis
  float InterpPolarColumn(int thetaIndex, float z) const;

  float AxialCoord(Vec3 point) const { return Engine::Dot(point - basePoint, axis); }  // beyond the ends too
  Vec3 AxisPointAt(float z) const { return basePoint + axis * z; }
  float DistanceToAxis(Vec3 point) const;  // to the endless axis line
  // The point at this distance from the axis, in its own direction; a point on the axis stays.
  Vec3 PushOutRadially(Vec3 point, float targetRadius) const;

  // Straight lines between ascending breaks, holding the ends.
  static float Interp(const std::vector<float>& zs, const std::vector<float>& values, float z);
};

}  // namespace Doduva::Bola::Sim
