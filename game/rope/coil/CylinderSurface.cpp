/*
 * Answers how thick a target is at a height and in a direction. Each richer constructor first runs
 * the plainer one and adds its own rows only if that one accepted the profile, so a surface it
 * makes elliptic or polar also has profileZ and profileR. The radius queries choose by which rows
 * are set: polar table, ellipse, profile, then the bare radius. Interpolation along the axis goes
 * through InterpBreaks, which needs ascending breaks.
 */
#include "game/rope/coil/CylinderSurface.h"

#include <algorithm>
#include <cmath>

namespace Doduva::Bola::Sim {

using namespace Engine;

namespace {

// The value at z between ascending breaks, of which valueAt(i) belongs to break i. At least one break.
template <class ValueAt>
float InterpBreaks(const std::vector<float>& zs, ValueAt valueAt, float z) {
  const int last = static_cast<int>(zs.size()) - 1;
  if (last == 0 || z <= zs[0]) return valueAt(0);
  if (z >= zs[last]) return valueAt(last);
  for (int i = 1; i <= last; ++i) {
    if (z <= zs[i]) return Lerp(valueAt(i - 1), valueAt(i), InverseLerp(zs[i - 1], zs[i], z));
  }
  // Reached for a z that is not a number, as the comparisons above then fail.
  return valueAt(last);
}

SharedRow CopyOf(const SharedRow& row) { return row ? std::make_shared<const std::vector<float>>(*row) : nullptr; }

}  // namespace

CylinderSurface::CylinderSurface(Vec3 basePoint, Vec3 axis, float radius, float height)
    : basePoint(basePoint), axis(DirectionOr(axis, Up)), radius(radius), height(height) {}

CylinderSurface::CylinderSurface(Vec3 basePoint, Vec3 axis, float radius, float height, SharedRow zBreaks,
                                 SharedRow radii)
    : CylinderSurface(basePoint, axis, radius, height) {
  // On refusal profileZ stays unset, which the elliptic and polar constructors take as their sign
  // to stop.
  if (!zBreaks || !radii || zBreaks->empty() || zBreaks->size() != radii->size()) return;
  profileZ = std::move(zBreaks);
  profileR = std::move(radii);
}

CylinderSurface::CylinderSurface(Vec3 basePoint, Vec3 axis, float radius, float height, SharedRow zBreaks,
                                 SharedRow sideRadii, SharedRow frontRadii, Vec3 bodyRight)
    : CylinderSurface(basePoint, axis, radius, height, std::move(zBreaks), std::move(sideRadii)) {
  // A bodyRight along the axis has no part across it and gives Zero; the surface then stays round.
  const Vec3 side = DirectionOr(ProjectOnPlane(bodyRight, this->axis), Zero);
  if (!profileZ || !frontRadii || frontRadii->size() != profileZ->size() || side == Zero) return;
  profileR2 = std::move(frontRadii);
  refU = side;
  refV = Cross(this->axis, side);
}

CylinderSurface::CylinderSurface(Vec3 basePoint, Vec3 axis, float radius, float height, SharedRow zBreaks,
                                 SharedRow meanRadii, SharedRow polarRadii, int thetaBins, Vec3 refU)
    : CylinderSurface(basePoint, axis, radius, height, std::move(zBreaks), std::move(meanRadii)) {
  const Vec3 start = DirectionOr(ProjectOnPlane(refU, this->axis), Zero);
  // 12 rows of 24 bins need 288 radii; with fewer, InterpPolarColumn would read past the end.
  if (!profileZ || !polarRadii || thetaBins < 3 || polarRadii->size() != profileZ->size() * thetaBins) return;
  if (start == Zero) return;
  polarR = std::move(polarRadii);
  polarThetaBins = thetaBins;
  this->refU = start;
  refV = Cross(this->axis, start);
}

CylinderSurface CylinderSurface::Snapshot() const {
  // The struct copy still shares its rows, so each set one is duplicated. An unset one stays
  // unset, and the copy keeps its kind.
  CylinderSurface copy = *this;
  copy.profileZ = CopyOf(profileZ);
  copy.profileR = CopyOf(profileR);
  copy.profileR2 = CopyOf(profileR2);
  copy.polarR = CopyOf(polarR);
  return copy;
}

float CylinderSurface::RadiusAt(float z) const { return profileZ ? Interp(*profileZ, *profileR, z) : radius; }

float CylinderSurface::FrontRadiusAt(float z) const {
  return IsElliptic() ? Interp(*profileZ, *profileR2, z) : RadiusAt(z);
}

float CylinderSurface::MeanRadiusAt(float z) const {
  return IsElliptic() ? (RadiusAt(z) + FrontRadiusAt(z)) * 0.5f : RadiusAt(z);
}

float CylinderSurface::RadiusAt(float z, Vec3 direction) const {
  const float u = Dot(direction, refU), v = Dot(direction, refV);
  if (IsPolar()) {
    // A quarter turn back from refU is -0.25 of a turn, wrapped to 0.75: bin 18 of 24.
    const float bin = Repeat(std::atan2(v, u) / (2 * Pi), 1.0f) * static_cast<float>(polarThetaBins);
    // Rounding can bring bin up to the count itself; held to the last bin with weight 1, it still
    // yields the radius of bin 0.
    const int below = std::clamp(static_cast<int>(bin), 0, polarThetaBins - 1);
    const int above = (below + 1) % polarThetaBins;
    return Lerp(InterpPolarColumn(below, z), InterpPolarColumn(above, z), bin - static_cast<float>(below));
  }
  if (IsElliptic()) {
    const float side = RadiusAt(z), front = FrontRadiusAt(z);
    // Polar form of an ellipse: side 0.2 and front 0.1, looked at along refU, give 0.2 * 0.1 /
    // sqrt(0.01) = 0.2.
    const float squared = side * side * v * v + front * front * u * u;
    // Vanishing radii or a direction along the axis would divide by zero.
    return squared < 1e-12f ? side : side * front / std::sqrt(squared);
  }
  return RadiusAt(z);
}

float CylinderSurface::InterpPolarColumn(int thetaIndex, float z) const {
  return InterpBreaks(
      *profileZ, [&](int row) { return (*polarR)[row * polarThetaBins + thetaIndex]; }, z);
}

float CylinderSurface::DistanceToAxis(Vec3 point) const { return Distance(point, AxisPointAt(AxialCoord(point))); }

Vec3 CylinderSurface::PushOutRadially(Vec3 point, float targetRadius) const {
  const Vec3 onAxis = AxisPointAt(AxialCoord(point));
  const float distance = Distance(point, onAxis);
  // Scales the offset from the axis: from 0.1 out to 0.25 is a factor of 2.5, at the same height.
  return distance < 1e-6f ? point : onAxis + (point - onAxis) * (targetRadius / distance);
}

float CylinderSurface::Interp(const std::vector<float>& zs, const std::vector<float>& values, float z) {
  return InterpBreaks(
      zs, [&](int i) { return values[i]; }, z);
}

}  // namespace Doduva::Bola::Sim
