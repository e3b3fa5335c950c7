/*
 * Describes the beam as a cylinder, or as a rectangular section with a radius for each direction,
 * measured anew from its object whenever a surface is asked for. The size source picks box,
 * capsule or explicit sizes, and the wrap axis says which way the cylinder runs. Rectangular
 * sections share one cached outline, which UpdateOutline must bring up to date before a surface is
 * made from it. Binding leaves the shape alone: it raises events and, for a beam that counts, sets
 * a flag once.
 */
#include "game/things/BindableBeam.h"

#include <numbers>

#include "engine/core/Log.h"
#include "engine/physics/Collider.h"
#include "game/people/bound/CoilAnchor.h"

namespace Doduva::Bola {

COMPONENT(BindableBeam);

using Sim::CylinderSurface;

namespace {

constexpr Vec3 LocalAxes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};

int AlignedAxis(Vec3 direction) {  // −1: none
  // The sign doesn't matter, and up to about 0.8° off still counts as aligned.
  for (int i = 0; i < 3; ++i)
    if (std::abs(Dot(LocalAxes[i], direction)) > 0.9999f) return i;
  return -1;
}

Vec3 AcrossAxis(Vec3 axis) {
  if (const int aligned = AlignedAxis(axis); aligned >= 0) return LocalAxes[(aligned + 1) % 3];
  // Cross with Up vanishes for an axis near the vertical, so Right takes over there.
  const Vec3 across = Cross(axis, Up);
  return Normalize(LengthSquared(across) < 1e-6f ? Cross(axis, Right) : across);
}

// Of a circle with the rectangle's perimeter.
float PerimeterRadius(Vec2 half) { return 2 * (half.x + half.y) / std::numbers::pi_v<float>; }

// From an oblique axis through a box's middle to its farthest corner.
float CornerRadius(Vec3 half, Vec3 axis) {
  float farthest = 0;
  for (int corner = 0; corner < 8; ++corner) {
    // The three bits of the number choose the signs: 5 is +x, −y, +z.
    const Vec3 point{corner & 1 ? half.x : -half.x, corner & 2 ? half.y : -half.y, corner & 4 ? half.z : -half.z};
    farthest = std::max(farthest, Length(ProjectOnPlane(point, axis)));
  }
  return farthest;
}

}  // namespace

void BindableBeam::OnCreate() {
  box_ = Owner().Get<BoxCollider>();
  capsule_ = Owner().Get<CapsuleCollider>();
}

// ---- Axis and sizes --------------------------------------------------------------------------------------------

BeamSizeSource BindableBeam::ResolvedSizeSource() const {
  if (sizeSource != BeamSizeSource::Auto) return sizeSource;
  return box_ ? BeamSizeSource::Box : capsule_ ? BeamSizeSource::Capsule : BeamSizeSource::Explicit;
}

// Without the absolute value a mirrored object would have negative sides, and the search for the
// longest would go wrong.
Vec3 BindableBeam::BoxSize() const { return glm::abs(Owner().Scale() * box_->Size()); }

Vec3 BindableBeam::LocalAxis() const {
  switch (wrapAxis) {
    case BeamWrapAxis::LocalX:
      return LocalAxes[0];
    case BeamWrapAxis::LocalY:
      return LocalAxes[1];
    case BeamWrapAxis::LocalZ:
      return LocalAxes[2];
    case BeamWrapAxis::CustomLocal:
      return DirectionOr(customLocalWrapAxis, Up);
    case BeamWrapAxis::AutoFromCollider:
      break;
  }
  if (ResolvedSizeSource() == BeamSizeSource::Box && box_) {
    const Vec3 size = BoxSize();
    // Equal sides go to the earlier axis: 3, 3, 1 gives x.
    return LocalAxes[size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2];
  }
  return LocalAxes[capsule_ ? capsule_->Axis() : 1];
}

// ---- The surface -----------------------------------------------------------------------------------------------

CylinderSurface BindableBeam::GetHitSurface() {
  const Vec3 axis = Normalize(Owner().DirectionToWorld(LocalAxis()));
  const BeamSizeSource source = ResolvedSizeSource();
  // A source that was set by hand may lack its collider; then the explicit sizes serve.
  if (source == BeamSizeSource::Box && box_) return BoxSurface(axis);
  if (source == BeamSizeSource::Capsule && capsule_) return CapsuleSurface(axis);
  return ExplicitSurface(axis);
}

CylinderSurface BindableBeam::BoxSurface(Vec3 axis) {
  const Vec3 center = Owner().PointToWorld(box_->Center()), half = BoxSize() * 0.5f, local = LocalAxis();
  const int along = AlignedAxis(local);
  if (along < 0) {
    // The box's whole extent along the oblique axis: half sides 0.5, 0.5, 2 and axis (0, 0.6, 0.8)
    // give 2 · (0.3 + 1.6) = 3.8. With the corner radius the cylinder encloses the box.
    const float height = std::max(2 * Dot(half, glm::abs(local)), LeastLength);
    return {center - axis * (height * 0.5f), axis, std::max(CornerRadius(half, local), LeastLength), height};
  }
  // The section's x belongs to axis u, whose world direction goes along as the reference. Change
  // one without the other and the outline lies turned on the beam.
  const int u = (along + 1) % 3, v = (along + 2) % 3;
  const Vec2 section{half[u], half[v]};
  const float height = std::max(2 * half[along], LeastLength);
  if (!useBoxCrossSection) return {center - axis * (height * 0.5f), axis, SectionRadius(section), height};
  return RectangularSurface(center, axis, height, section, Owner().DirectionToWorld(LocalAxes[u]));
}

CylinderSurface BindableBeam::CapsuleSurface(Vec3 axis) const {
  const float height = capsule_->WorldHeight();
  return {Owner().PointToWorld(capsule_->Center()) - axis * (height * 0.5f), axis, capsule_->WorldRadius(), height};
}

CylinderSurface BindableBeam::ExplicitSurface(Vec3 axis) {
  const Vec3 center = Owner().PointToWorld(localCenter);
  const float height = std::max(explicitHeight, LeastLength);
  // Both halves must be given; a single one leaves the beam round.
  if (explicitHalfExtents.x > 1e-5f && explicitHalfExtents.y > 1e-5f)
    return RectangularSurface(center, axis, height, explicitHalfExtents,
                              Owner().DirectionToWorld(AcrossAxis(LocalAxis())));
  return {center - axis * (height * 0.5f), axis, std::max(explicitRadius, LeastLength), height};
}

float BindableBeam::SectionRadius(Vec2 half) const {
  const float mean = PerimeterRadius(half);
  // A square with half sides of 0.5 has a mean radius of 0.637 and corners at 0.707, so a bias of
  // 0.5 gives 0.672.
  return mean + (std::hypot(half.x, half.y) - mean) * Clamp01(hitRadiusBias01);
}

CylinderSurface BindableBeam::RectangularSurface(Vec3 center, Vec3 axis, float height, Vec2 half, Vec3 refU) {
  static const auto atFoot = std::make_shared<const std::vector<float>>(1, 0.0f);
  UpdateOutline(half);
  const CylinderSurface surface(center - axis * (height * 0.5f), axis, SectionRadius(half), height, atFoot, meanRadius_,
                                outline_, thetaBins, refU);
  // The flag is touched just when the surface fell back to round, so the error comes once per beam
  // and not with every query.
  if (!surface.IsPolar() && !std::exchange(hasComplained_, true))
    Log::Error(fmt::format("[BindableBeam] {}: 矩形断面を指定したが極テーブルが真円へ縮退した（thetaBins={}）",
                           Owner().Name(), thetaBins));
  return surface;
}

void BindableBeam::UpdateOutline(Vec2 half) {
  const auto bins = static_cast<std::size_t>(std::max(thetaBins, 0));
  const Vec2 change = half - outlinedHalfSection_;
  // Compared with the section last built, not last asked for, so slow changes add up until they
  // cause a rebuild.
  if (outline_ && outline_->size() == bins && std::abs(change.x) < 1e-5f && std::abs(change.y) < 1e-5f) return;
  if (!outline_)
    outline_ = std::make_shared<std::vector<float>>(), meanRadius_ = std::make_shared<std::vector<float>>(1);
  // Rewritten in place: surfaces given out earlier hold the same vector and change with it.
  outline_->resize(bins);
  for (std::size_t i = 0; i < bins; ++i) {
    const float angle = static_cast<float>(i) * 2 * std::numbers::pi_v<float> / static_cast<float>(bins);
    // How far a ray from the middle goes until it meets one pair of sides; the nearer pair wins.
    // Half sides 1 and 0.5 at 45° give 0.707. A ray parallel to a pair never meets it, hence the
    // huge value.
    const auto reach = [](float side, float share) {
      return std::abs(share) > 1e-6f ? side / std::abs(share) : std::numeric_limits<float>::max();
    };
    (*outline_)[i] = std::min(reach(half.x, std::cos(angle)), reach(half.y, std::sin(angle)));
  }
  meanRadius_->front() = PerimeterRadius(half);
  outlinedHalfSection_ = half;
}

// ---- The bind --------------------------------------------------------------------------------------------------

SceneObject* BindableBeam::AttachRoot() {
  if (!attachRoot_) attachRoot_ = &CoilAnchor::Make(Owner());
  return attachRoot_.get();
}

void BindableBeam::OnBound(Vec3 /*hitPoint*/, Vec3 /*impactVelocity*/, Vec3 /*wrapSpinWorld*/) {
  WrapCompletedEvent(*this);
  // A beam that doesn't count never becomes bound, so later throws can wrap it again.
  if (!countTowardClear || isBound_) return;
  isBound_ = true;
  boundEvent_(*this);
}

}  // namespace Doduva::Bola
