/*
 * Makes a loose thing wrappable: its surface comes from its capsule or from set sizes, and can
 * lean for the camera. A bind runs from OnBindStarted, which frees the body and nudges it, over
 * the reaction cue to OnBound, which pushes it over and reports it. The cue and the bound state
 * happen once. Members of a cluster get neither push, but their events still come.
 */
#include "game/things/BindableProp.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/levels/clear/ForfeitReasons.h"
#include "game/people/bound/CoilAnchor.h"

namespace Doduva::Bola {

COMPONENT(BindableProp);

namespace {
bool IsMoving(Vec3 velocity) { return LengthSquared(velocity) > 1e-8f; }
}  // namespace

void BindableProp::OnCreate() { capsule_ = Owner().Get<CapsuleCollider>(); }

Rigidbody* BindableProp::Body() const {
  // A missing body isn't remembered as missing, so one that is added later is found.
  if (!body_) body_ = Owner().Get<Rigidbody>();
  return body_.get();
}

Rigidbody* BindableProp::LooseBody() const {
  Rigidbody* body = Body();
  return body && !body->IsKinematic() ? body : nullptr;
}

void BindableProp::SetLoose() {
  Rigidbody* body = Body();
  if (!body) return;
  body->SetKinematic(false);
  body->Wake();
}

SceneObject* BindableProp::AttachRoot() {
  if (!attachRoot_) attachRoot_ = &CoilAnchor::Make(coilAnchorParent ? *coilAnchorParent : Owner());
  return attachRoot_.get();
}

void BindableProp::ExcludeFromWrapTargeting() {
  // The forfeit is reported with the first call; more calls change nothing.
  if (!std::exchange(wrapExcluded_, true)) GimmickVehicleKit::NotifyForfeitIn(this, this, ForfeitReasons::Other);
}

// ---- Its shape -----------------------------------------------------------------------------------

Vec3 BindableProp::LocalAxis() const {
  if (!autoSizeFromCapsule || !capsule_) return DirectionOr(localWrapAxis, Up);
  const int axis = capsule_->Axis();
  return axis == 0 ? Right : axis == 2 ? Forward : Up;
}

Vec3 BindableProp::WorldWrapAxis() const { return Normalize(Owner().Rotation() * LocalAxis()); }

Sim::CylinderSurface BindableProp::Surface() const {
  const CapsuleCollider* capsule = autoSizeFromCapsule ? capsule_.get() : nullptr;
  const float across = capsule ? capsule->WorldRadius() : radius;
  // No shorter than its own width: radius 0.5 and height 0.6 give a length of 1.
  const float length = std::max(capsule ? capsule->WorldHeight() : height, 2 * across);
  const Vec3 center = Owner().PointToWorld(capsule ? capsule->Center() : localCenter);
  const Vec3 axis = TiltAcrossView(WorldWrapAxis(), center);
  return {center - axis * (length / 2), axis, across, length};
}

// A level stroke seen from above asks for a rope that leans; a thing that leans as far takes it.
Vec3 BindableProp::TiltAcrossView(Vec3 axis, Vec3 center) const {
  const Camera* camera = tiltAcrossViewDeg > 0 ? Camera::Main() : nullptr;
  if (!camera) return axis;
  const Vec3 view = camera->Owner().Position() - center;
  if (LengthSquared(view) < 1e-8f) return axis;
  // The axis as the camera sees it, flat across the line of sight. If it points straight at the
  // camera nothing is left of it, and the axis stays.
  const Vec3 across = ProjectOnPlane(axis, view);
  if (LengthSquared(across) < 1e-8f) return axis;
  // Turns towards that by the set angle at most. An upright axis seen from 60° above is 60° away
  // from it, so a limit of 10° leans it by 10°.
  return Normalize(RotateTowards(axis, Normalize(across), tiltAcrossViewDeg * DegToRad, 0));
}

// ---- Bound ---------------------------------------------------------------------------------------

void BindableProp::OnBindStarted(Vec3 hitPoint, Vec3 impactVelocity) {
  // Before the nudge, since an impulse doesn't move a kinematic body.
  SetLoose();
  BindStartedEvent();
  // Without a direction there is nothing to normalize, so a bola at rest gives no nudge.
  if (inCluster_ || hitNudgeImpulse <= 0 || !IsMoving(impactVelocity)) return;
  if (Rigidbody* body = Body()) body->AddForceAt(Normalize(impactVelocity) * hitNudgeImpulse, hitPoint, Push::Impulse);
}

void BindableProp::OnBindReactionCue() {
  if (std::exchange(reactionCued_, true)) return;
  BindReactionEvent(*this);
}

void BindableProp::OnBound(Vec3 /*hitPoint*/, Vec3 impactVelocity, Vec3 /*wrapSpinWorld*/) {
  constexpr float pushedAt = 0.75f;  // share of its height
  // Set before the event, so that listeners already find it bound.
  if (std::exchange(isBound_, true)) return;
  Rigidbody* body = LooseBody();
  if (body && !inCluster_ && boundToppleImpulse > 0 && IsMoving(impactVelocity)) {
    const Sim::CylinderSurface surface = Surface();
    body->Wake();
    // High above the middle, so that the push tips it over rather than just shoving it along.
    body->AddForceAt(Normalize(impactVelocity) * boundToppleImpulse, surface.AxisPointAt(surface.height * pushedAt),
                     Push::Impulse);
  }
  boundEvent_(*this);
}

}  // namespace Doduva::Bola
