#include "game/things/BindableProp.h"

#include "engine/physics/Rigidbody.h"
#include "game/people/bound/CoilAnchor.h"

namespace Doduva::Bola {

COMPONENT(BindableProp);

Rigidbody* BindableProp::Body() {
  if (!body_) body_ = Owner().Get<Rigidbody>();
  return body_.get();
}

SceneObject* BindableProp::AttachRoot() {
  if (!attachRoot_) attachRoot_ = &CoilAnchor::Make(coilAnchorParent ? *coilAnchorParent : Owner());
  return attachRoot_.get();
}

// Always by the explicit sizes yet, and never pushed or bound together with others.
Sim::CylinderSurface BindableProp::GetHitSurface() {
  const Vec3 axis = Owner().Rotation() * DirectionOr(localWrapAxis, Up);
  const float length = std::max(height, 2 * radius);
  return {Owner().PointToWorld(localCenter) - axis * (length / 2), axis, radius, length};
}

void BindableProp::OnBindStarted(Vec3 /*hitPoint*/, Vec3 /*impactVelocity*/) { BindStartedEvent(); }

void BindableProp::OnBindReactionCue() {
  if (std::exchange(reactionCued_, true)) return;
  BindReactionEvent(*this);
}

void BindableProp::OnBound(Vec3 /*hitPoint*/, Vec3 /*impactVelocity*/, Vec3 /*wrapSpinWorld*/) {
  if (std::exchange(isBound_, true)) return;
  boundEvent_(*this);
}

}  // namespace Doduva::Bola
