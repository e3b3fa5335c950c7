/*
 * Turns points round a person into cylinders with a radius for each row along the axis. Build fits
 * the ends to the points, while BuildLocal and BuildLocalContoured take a stretch of given length
 * round an anchor. The three sort points into bins by height through MeasureProfile, which keeps
 * the farthest of each bin; BuildLocalContoured then replaces those radii by rays cast to the
 * body's surface. Rows come from one pool and are shared with the finished surface, so they are
 * filled in completely before it is made.
 */
#include "game/rope/coil/OrientedCylinderBuilder.h"

#include <algorithm>
#include <array>

#include "game/rope/coil/RowPool.h"

namespace Doduva::Bola::Sim {

using namespace Engine;

namespace {

constexpr int ProfileBins = 9;                       // rows of a round stretch
constexpr int PolarZBins = 12, PolarThetaBins = 24;  // rows of a contoured one, and rays in each
constexpr float RayStep = 0.02f;                     // metres
constexpr int RayBisectIters = 8;
constexpr float MinContourRadius = 0.02f;

using Limits = OrientedCylinderBuilder::Limits;

// One pool for all builds, so that rows freed by one serve the next. It takes no lock: builds must
// follow one another.
RowPool& Rows() {
  static RowPool pool;
  return pool;
}

// The stretch of an axis that the rope can wind round.
struct Stretch {
  Vec3 axis;
  float halfHeight;
  Vec3 base;

  Stretch(Vec3 direction, Vec3 anchor, const Limits& limits)
      : axis(OrientedCylinderBuilder::Canonicalize(direction)), halfHeight(std::max(limits.halfHeight, 0.05f)) {
    // Canonicalize flips a nearly level axis as soon as its y changes sign. With sense (1, 0.01,
    // 0), an axis (1, -0.01, 0) that came back as (-1, 0.01, 0) is turned round again, so the ends
    // don't swap between steps. A zero sense gives a product of 0 and changes nothing.
    if (Dot(axis, limits.sense) < 0.0f) axis = -axis;
    base = anchor - axis * halfHeight;
  }

  float Height() const { return 2.0f * halfHeight; }
  float AxialCoord(Vec3 point) const { return Dot(point - base, axis); }
  // The same as 0 <= z <= Height(), both ends included.
  bool Contains(Vec3 point) const { return std::abs(AxialCoord(point) - halfHeight) <= halfHeight; }
  float DistanceToAxis(Vec3 point) const { return Length(point - base - axis * AxialCoord(point)); }
};

// Radii along a stretch, by how far the points lie from its axis.
struct Profile {
  std::shared_ptr<std::vector<float>> z, radii;
  float largest = 0;  // distance of a point
  bool empty = true;  // no point lies in the stretch
};

// Rows without points take the straight line between their neighbours, or the value of the only one.
template <std::size_t Count>
void FillEmptyBins(std::array<float, Count>& values) {
  // Index of the latest filled row. Rows -1, 4, -1, -1, 10 become 4, 4, 6, 8, 10.
  int last = -1;
  for (int i = 0; i < static_cast<int>(Count); ++i) {
    if (values[i] < 0.0f) continue;
    for (int k = last + 1; k < i; ++k)
      values[k] = last < 0 ? values[i]
                           : Lerp(values[last], values[i], static_cast<float>(k - last) / static_cast<float>(i - last));
    last = i;
  }
  // Reads values[last], so at least one row must be filled; MeasureProfile returns earlier when
  // none is.
  std::fill(values.begin() + last + 1, values.end(), values[last]);
}

template <int Bins>
Profile MeasureProfile(const Stretch& stretch, std::span<const Vec3> points, const Limits& limits) {
  Profile profile;
  std::array<float, Bins> farthest;
  // Negative marks a bin without points; a point on the axis gives 0 and counts as filled.
  farthest.fill(-1.0f);
  for (const Vec3 point : points) {
    if (!stretch.Contains(point)) continue;
    // In a stretch of 0.9 m with 9 bins, z 0.35 falls into bin 3. The top end itself would give 9
    // and is held to 8.
    const int bin = Clamp(static_cast<int>(stretch.AxialCoord(point) / stretch.Height() * Bins), 0, Bins - 1);
    farthest[bin] = std::max(farthest[bin], stretch.DistanceToAxis(point));
    profile.largest = std::max(profile.largest, farthest[bin]);
    profile.empty = false;
  }
  // Leaves z and radii null, so callers must look at empty before they use the rows.
  if (profile.empty) return profile;
  FillEmptyBins(farthest);

  profile.z = Rows().Take(Bins);
  profile.radii = Rows().Take(Bins);
  // Each row stands at the middle of its bin: 0.05, 0.15 and so on to 0.85 for 0.9 m in 9 bins.
  // Beyond the outer middles Interp holds the end radii.
  for (int i = 0; i < Bins; ++i) {
    (*profile.z)[i] = (static_cast<float>(i) + 0.5f) * stretch.Height() / Bins;
    (*profile.radii)[i] = Clamp(farthest[i] + limits.radialMargin, limits.minRadius, limits.maxRadius);
  }
  return profile;
}

bool IsInsideBody(const CylinderSurface& body, Vec3 point) {
  const float z = body.AxialCoord(point);
  if (z < 0.0f || z > body.height) return false;
  const Vec3 out = point - body.AxisPointAt(z);
  const float distance = Length(out);
  // On the axis there is no direction to divide out, and the point counts as inside.
  return distance < 1e-6f || distance <= body.RadiusAt(z, out / distance);
}

// From a point inside the body to its surface; tMax when that is farther.
float RayToBodyBoundary(const CylinderSurface& body, Vec3 point, Vec3 direction, float tMax) {
  // The start is taken to be inside without a test; BuildLocalContoured checks its row centres for
  // that reason.
  float inside = 0.0f;
  // Marches in steps of 2 cm up to the first point outside, which with the last one inside
  // brackets the surface.
  for (float t = RayStep; t < tMax; t += RayStep) {
    if (IsInsideBody(body, point + direction * t)) {
      inside = t;
      continue;
    }
    float outside = t;
    // Eight halvings narrow the 2 cm bracket to less than 0.1 mm.
    for (int i = 0; i < RayBisectIters; ++i) {
      const float middle = (inside + outside) * 0.5f;
      (IsInsideBody(body, point + direction * middle) ? inside : outside) = middle;
    }
    return (inside + outside) * 0.5f;
  }
  return tMax;
}

// Angle 0 of the contour: where the body has its own, if it has one.
Vec3 ContourReference(const CylinderSurface& body, Vec3 axis) {
  // Sharing refU with the body keeps the contour's angles from turning against it. A round body
  // has no such direction, so one across both axes serves; it vanishes when they are parallel, and
  // Up and then Right step in.
  const Vec3 reference = body.IsElliptic() || body.IsPolar() ? body.refU : Cross(body.axis, axis);
  Vec3 across = reference - axis * Dot(reference, axis);
  if (LengthSquared(across) < 1e-8f) across = Cross(axis, Up);
  if (LengthSquared(across) < 1e-8f) across = Cross(axis, Right);
  return Normalize(across);
}

}  // namespace

Vec3 OrientedCylinderBuilder::Canonicalize(Vec3 axis) {
  if (LengthSquared(axis) < 1e-8f) return Up;
  axis = Normalize(axis);
  // The first of y, x, z that clearly differs from zero must be positive: (-0.6, 0, 0.8) and its
  // reverse both become (0.6, 0, -0.8). The threshold keeps rounding noise in a level axis from
  // deciding.
  const float deciding = std::abs(axis.y) > 1e-4f ? axis.y : std::abs(axis.x) > 1e-4f ? axis.x : axis.z;
  return deciding < 0.0f ? -axis : axis;
}

OrientedCylinderBuilder::Window OrientedCylinderBuilder::ClipToBody(const CylinderSurface& body, Vec3 axis,
                                                                    const Window& wanted) {
  // The axis must be a unit vector for the ray lengths to be metres.
  const float ahead = RayToBodyBoundary(body, wanted.anchor, axis, wanted.halfHeight);
  const float back = RayToBodyBoundary(body, wanted.anchor, -axis, wanted.halfHeight);
  // With 0.1 m ahead and 0.3 m behind, the middle moves back by 0.1 and the half height becomes
  // 0.2, which spans just the part inside.
  return {wanted.anchor + axis * ((ahead - back) * 0.5f), (ahead + back) * 0.5f};
}

CylinderSurface OrientedCylinderBuilder::Build(std::span<const Vec3> heightPoints, std::span<const Vec3> radiusPoints,
                                               Vec3 axis, float axialMargin, const Limits& limits,
                                               std::optional<Vec3> hitPoint) {
  constexpr float Inside = 1e-5f;  // metres from the ends
  const auto radiusFrom = [&](float distance) {
    return Clamp(distance + limits.radialMargin, limits.minRadius, limits.maxRadius);
  };
  // Used here for its axis alone; base and halfHeight are replaced once the points are known.
  Stretch stretch(axis, Vec3(), limits);
  if (heightPoints.empty()) return {stretch.axis * -axialMargin, stretch.axis, radiusFrom(0), 2.0f * axialMargin};

  Vec3 center{};
  for (const Vec3 point : heightPoints) center += point / static_cast<float>(heightPoints.size());
  float low = Infinity, high = -Infinity;
  for (const Vec3 point : heightPoints) {
    low = std::min(low, Dot(point - center, stretch.axis));
    high = std::max(high, Dot(point - center, stretch.axis));
  }
  // The axis runs through the mean of the height points, and the lowest of them gets axial
  // coordinate 0.
  stretch.base = center + stretch.axis * low;
  stretch.halfHeight = (high - low) * 0.5f;

  // What lies beyond the ends counts there.
  if (radiusPoints.empty()) radiusPoints = heightPoints;
  // A copy, because the points are shifted below and the caller's are read-only.
  std::vector<Vec3> points(radiusPoints.begin(), radiusPoints.end());
  float farthest = 0.0f;
  for (Vec3& point : points) {
    const float z = stretch.AxialCoord(point);
    farthest = std::max(farthest, stretch.DistanceToAxis(point));
    // Moves a point along the axis only, so its distance from it stays. In a stretch of 0.4 m, z
    // 0.5 becomes 0.39999; the small inset keeps rounding from putting it outside Contains. Hence
    // the profile below can't be empty.
    point += stretch.axis * (std::max(std::min(z, stretch.Height() - Inside), Inside) - z);
  }
  const Vec3 base = stretch.base - stretch.axis * axialMargin;
  const float height = stretch.Height() + 2.0f * axialMargin, radius = radiusFrom(farthest);
  // Points in one plane across the axis leave no height to divide into bins, so the surface gets
  // no profile.
  if (stretch.Height() < 1e-4f) return {base, stretch.axis, radius, height};
  const Profile profile = MeasureProfile<ProfileBins>(stretch, points, limits);
  // The rows were measured from the stretch's base, but the surface starts axialMargin lower.
  for (float& z : *profile.z) z += axialMargin;
  const float atHit =
      hitPoint ? CylinderSurface::Interp(*profile.z, *profile.radii, Dot(*hitPoint - base, stretch.axis)) : radius;
  return {base, stretch.axis, atHit, height, profile.z, profile.radii};
}

CylinderSurface OrientedCylinderBuilder::BuildLocal(std::span<const Vec3> radiusPoints, Vec3 axis, Vec3 anchor,
                                                    const Limits& limits, std::optional<Vec3> hitPoint) {
  const Stretch stretch(axis, anchor, limits);
  const Profile profile = MeasureProfile<ProfileBins>(stretch, radiusPoints, limits);
  // Without points there are no rows to read, so a plain cylinder of the least radius stands in.
  if (profile.empty) return {stretch.base, stretch.axis, limits.minRadius, stretch.Height()};
  // The hit decides the base radius at its own height; without one the farthest point does.
  const float radius = hitPoint ? CylinderSurface::Interp(*profile.z, *profile.radii, stretch.AxialCoord(*hitPoint))
                                : Clamp(profile.largest + limits.radialMargin, limits.minRadius, limits.maxRadius);
  return {stretch.base, stretch.axis, radius, stretch.Height(), profile.z, profile.radii};
}

CylinderSurface OrientedCylinderBuilder::BuildLocalContoured(const CylinderSurface& body,
                                                             std::span<const Vec3> radiusPoints, Vec3 axis, Vec3 anchor,
                                                             const Limits& limits, Vec3 hitPoint) {
  const Stretch stretch(axis, anchor, limits);
  const Profile profile = MeasureProfile<PolarZBins>(stretch, radiusPoints, limits);
  if (profile.empty) return {stretch.base, stretch.axis, limits.minRadius, stretch.Height()};

  // The surface's constructor derives refV in the same way, so the table is read with the angles
  // it was filled with.
  const Vec3 u = ContourReference(body, stretch.axis), v = Cross(stretch.axis, u);
  const auto polar = Rows().Take(PolarZBins * PolarThetaBins);
  for (int row = 0; row < PolarZBins; ++row) {
    const Vec3 center = stretch.base + stretch.axis * (*profile.z)[row];
    const auto radii = polar->begin() + row * PolarThetaBins;
    float& mean = (*profile.radii)[row];
    // Rays need a start inside the body. A row whose centre lies outside keeps the radius measured
    // from the points, the same in every direction.
    if (!IsInsideBody(body, center)) {
      std::fill_n(radii, PolarThetaBins, mean);
      continue;
    }
    float sum = 0.0f;
    for (int j = 0; j < PolarThetaBins; ++j) {
      // The rays stand 15° apart; j = 6 points along v.
      const float angle = static_cast<float>(j) * 2.0f * Pi / PolarThetaBins;
      const float reach = RayToBodyBoundary(body, center, u * std::cos(angle) + v * std::sin(angle), limits.maxRadius);
      // The reach is already the body's surface, so radialMargin isn't added, and MinContourRadius
      // takes the place of limits.minRadius.
      sum += radii[j] = Clamp(reach, MinContourRadius, limits.maxRadius);
    }
    // Overwrites the measured radius through the reference, so that the profile is the mean of the
    // polar table.
    mean = sum / PolarThetaBins;
  }
  // Must follow the loop, which has changed the profile's radii.
  const float radius = CylinderSurface::Interp(*profile.z, *profile.radii, stretch.AxialCoord(hitPoint));
  return {stretch.base, stretch.axis, radius, stretch.Height(), profile.z, profile.radii, polar, PolarThetaBins, u};
}

}  // namespace Doduva::Bola::Sim
