/*
 * Describes a bindable part of an animal as a surface along an axis, and passes on what a rope
 * does to it. GetHitSurface builds the shape anew from the bones at each call: axis first, then
 * base and height along it, then the sampled radii. The bind callbacks store what listeners may
 * want to read before they raise their events, and flags keep the reaction, the bound state and
 * the exclusion to one time each. The last methods hand out the bone chain along which the coils
 * bend.
 */
#include "game/things/creatures/BindableCurveRegion.h"

#include "engine/core/Log.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/levels/clear/ForfeitReasons.h"
#include "game/people/bound/CoilAnchor.h"

namespace Doduva::Bola {

COMPONENT(BindableCurveRegion);

namespace {
// One key or none counts as unset, which makes GetHitSurface fall back to a simpler shape.
bool IsProfile(const Curve& curve) { return curve.keys.size() >= 2; }
}  // namespace

SceneObject* BindableCurveRegion::AttachRoot() {
  // Made on first demand from the anchor of that moment; a later change of anchorBone does not
  // replace it.
  if (!attachRoot_) {
    attachRoot_ = &CoilAnchor::Make(Anchor());
    attachRoot_->SetName(fmt::format("CoilAnchor_{}", ToText(regionKind)));
  }
  return attachRoot_.get();
}

void BindableCurveRegion::ExcludeFromWrap() {
  // The forfeit is reported once, however often this is called. PropIceFreezer calls it for each
  // region of what it freezes.
  if (!std::exchange(wrapExcluded_, true)) GimmickVehicleKit::NotifyForfeitIn(this, this, ForfeitReasons::Other);
}

// ---- Its shape -----------------------------------------------------------------------------------

Vec3 BindableCurveRegion::RawAxis() const {
  if (axisMode == AxisMode::BoneLocalDirection) return Anchor().Rotation() * DirectionOr(localAxisDir, Up);
  // WorldUp ends here too, as does TwoBones while one of the bones is unset.
  return LiesBetweenBones() ? axisBoneB->Position() - axisBoneA->Position() : Up;
}

BindableCurveRegion::Axis BindableCurveRegion::ResolveAxis() const {
  Axis axis{DirectionOr(RawAxis(), Up), Anchor().Rotation() * DirectionOr(localRight, Right)};
  if (std::abs(axisTiltDeg) > 0.01f) axis.direction = AngleAxis(axisTiltDeg, axis.right) * axis.direction;
  return axis;
}

// Finds where the surface begins and how long it is. For bones 1 m apart along the axis, margins
// of 0.1 and a scale of 2, the height is 1 + 0.2 * 2 = 1.4 m and the base moves back by 0.2 m. The
// distance between the bones is not scaled, because it is measured in the world already.
BindableCurveRegion::Place BindableCurveRegion::ResolveBasePoint(Vec3 axis) const {
  constexpr float least = 0.05f;
  const SceneObject& start = axisMode == AxisMode::TwoBones && axisBoneA ? *axisBoneA : Anchor();
  Place place{start.Position() + Anchor().Rotation() * basePointLocalOffset * Size(),
              std::max(explicitHeight * Size(), least)};
  if (heightMode == HeightMode::FromAxisBones && LiesBetweenBones()) {
    // Only the part along the axis counts, so a tilted axis gives a shorter height than the bones'
    // full distance.
    const float between = std::abs(Dot(axisBoneB->Position() - axisBoneA->Position(), axis));
    place.height = std::max(between + (bottomMargin + topMargin) * Size(), least);
    place.base -= axis * bottomMargin * Size();
  }
  place.base += axis * baseShiftAlongAxis * Size();
  return place;
}

// Spreads the samples from 0 to 1 with both ends included, so count must be at least 2;
// GetHitSurface passes 4 or more. The floor of 0.01 m keeps every radius positive.
Sim::SharedRow BindableCurveRegion::Sample(const Curve& curve, int count) const {
  auto row = std::make_shared<std::vector<float>>();
  for (int i = 0; i < count; ++i)
    row->push_back(std::max(curve.At(static_cast<float>(i) / static_cast<float>(count - 1)) * Size(), 0.01f));
  return row;
}

// Gives a plain cylinder without a side curve, a round profile with the side curve alone, and an
// elliptical one with both.
Sim::CylinderSurface BindableCurveRegion::GetHitSurface() {
  const Axis axis = ResolveAxis();
  const auto [base, height] = ResolveBasePoint(axis.direction);
  const float radius = wrapRadius * Size();
  if (!IsProfile(sideRadiusCurve)) return {base, axis.direction, radius, height};

  const int count = Clamp(profileSamples, 4, 32);
  auto breaks = std::make_shared<std::vector<float>>();
  // The breaks use the same count and spacing as Sample, so entry i of each row belongs to the
  // same height. At 1.2 m and 16 samples they lie 0.08 m apart.
  for (int i = 0; i < count; ++i) breaks->push_back(height * static_cast<float>(i) / static_cast<float>(count - 1));
  const Sim::SharedRow side = Sample(sideRadiusCurve, count);
  if (!IsProfile(frontRadiusCurve)) return {base, axis.direction, radius, height, breaks, side};
  WarnOnceIfFlat(axis);
  return {base, axis.direction, radius, height, breaks, side, Sample(frontRadiusCurve, count), axis.right};
}

void BindableCurveRegion::WarnOnceIfFlat(const Axis& axis) {
  // The flag is touched only once the two directions are found to be parallel, so sound calls
  // before that do not use up the warning.
  if (LengthSquared(Cross(axis.direction, axis.right)) >= 1e-6f || std::exchange(flatWarned_, true)) return;
  Log::Warning(fmt::format("[BindableCurveRegion] {}/{}: localRight が軸と平行に縮退。楕円断面は真円になる",
                           Owner().Name(), ToText(regionKind)),
               this);
}

// ---- Bound ---------------------------------------------------------------------------------------

void BindableCurveRegion::OnBindStarted(Vec3 hitPoint, Vec3 impactVelocity) {
  if (auto* body = Owner().Get<Rigidbody>()) body->Wake();
  // Stored before the event, so that listeners find this blow in LastHit.
  lastHit_ = {hitPoint, impactVelocity};
  RegionHitEvent(*this);
}

void BindableCurveRegion::OnBindReactionCue() {
  if (!std::exchange(reactionCued_, true)) RegionReactionEvent(*this);
}

void BindableCurveRegion::OnBound(Vec3 /*hitPoint*/, Vec3 impactVelocity, Vec3 wrapSpinWorld) {
  // Later calls change nothing: spin and velocity stay those of the first binding. Both are set
  // before the events, and boundEvent_ is raised before RegionBoundEvent.
  if (std::exchange(isBound_, true)) return;
  boundSpinWorld_ = wrapSpinWorld;
  boundImpactVelocity_ = impactVelocity;
  boundEvent_(*this);
  RegionBoundEvent(*this);
}

// ---- Its rope bends along with it ------------------------------------------------------------------

bool BindableCurveRegion::CoilFollowEnabled() const {
  return enableCoilFollow && coilFollowBones.size() >= 3 &&
         std::ranges::all_of(coilFollowBones, [](const Ref<SceneObject>& bone) { return bone != nullptr; });
}

int BindableCurveRegion::RollIndex() const {
  // With 5 bones an index of 9 becomes 4. The inner max keeps the upper limit at 0 for an empty
  // list, where the size less one would be −1.
  return Clamp(coilRollAnchorIndex, 0, std::max(static_cast<int>(coilFollowBones.size()) - 1, 0));
}

ICoilFollowSource::BodyCurve BindableCurveRegion::GetBodyCurveNodes(std::span<Vec3, MaxNodes> nodes) {
  BodyCurve curve{.rollAnchor = RollIndex()};
  if (coilFollowBones.size() > nodes.size()) return curve;
  for (std::size_t i = 0; i < coilFollowBones.size(); ++i) {
    if (!coilFollowBones[i]) return curve;
    nodes[i] = coilFollowBones[i]->Position();
  }
  // Set only after all nodes are written, so a chain that is too long or has a gap returns early
  // without announcing a count.
  curve.count = static_cast<int>(coilFollowBones.size());
  return curve;
}

Quat BindableCurveRegion::CoilRollReference() const {
  if (coilFollowBones.empty()) return {};
  const SceneObject* bone = coilFollowBones[static_cast<std::size_t>(RollIndex())].get();
  return bone ? bone->Rotation() : Quat();
}

}  // namespace Doduva::Bola
