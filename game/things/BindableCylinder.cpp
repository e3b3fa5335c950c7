/*
 * Gives bolas an upright cylinder to wrap and answers the hit in stages. OnBindStarted lets a
 * thing without a moving body sway, and OnBound ends that. A pillar is then left as it was, while
 * anything else counts as bound once and may topple. Topple frees the body and stores a push,
 * which OnPhysicsStep delivers.
 */
#include "game/things/BindableCylinder.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/people/bound/CoilAnchor.h"

namespace Doduva::Bola {

COMPONENT(BindableCylinder);

void BindableCylinder::OnCreate() {
  auto* capsule = Owner().Get<CapsuleCollider>();
  // A capsule lying along another axis is ignored, and the object's scale gives the size.
  if (capsule && capsule->Axis() == 1) capsule_ = capsule;
}

Sim::CylinderSurface BindableCylinder::GetHitSurface() {
  const SceneObject& object = Owner();
  const Vec3 up = object.Up();
  if (const CapsuleCollider* capsule = capsule_.get()) {
    const float height = capsule->WorldHeight();
    return {object.PointToWorld(capsule->Center()) - up * (height * 0.5f), up, capsule->WorldRadius(), height};
  }
  const Vec3 scale = object.Scale();
  // A scale of (1.2, 0.9, 1) makes a radius of 0.6 and a height of 1.8.
  return {object.Position() - up * scale.y, up, std::max(scale.x, scale.z) * 0.5f, 2 * scale.y};
}

SceneObject* BindableCylinder::AttachRoot() {
  if (!attachRoot_) attachRoot_ = &CoilAnchor::Make(Owner());
  return attachRoot_.get();
}

void BindableCylinder::OnBindStarted(Vec3 /*hitPoint*/, Vec3 impactVelocity) {
  constexpr float swayDeg = 4, seconds = 0.25f;
  if (const auto* body = Owner().Get<Rigidbody>(); body && !body->IsKinematic()) return;  // it falls as it falls
  // Before the rotation is read: a second hit in mid-sway would otherwise keep the tilted one as
  // rest.
  EndSway();
  restRotation_ = Owner().LocalRotation();
  sway_ = Tween::PunchRotation(Owner(), Cross(Up, Normalize(impactVelocity)) * swayDeg, seconds, 8, 0.6f);
}

// Upright again: people are tied to a pillar along its axis.
void BindableCylinder::EndSway() {
  if (!sway_.IsRunning()) return;
  sway_.Kill();
  Owner().SetLocalRotation(restRotation_);
}

void BindableCylinder::OnBound(Vec3 /*hitPoint*/, Vec3 impactVelocity, Vec3 /*wrapSpinWorld*/) {
  if (isBound_) return;
  // Must come before Topple, which measures the push point on the upright axis.
  EndSway();
  if (staticPillar) return;
  isBound_ = true;
  if (toppleOnBound) Topple(Normalize(impactVelocity));
  boundEvent_(*this);
}

void BindableCylinder::Topple(Vec3 direction) {
  constexpr float angularDamping = 2.5f;  // 1/s
  constexpr float pushedAt = 0.75f;       // share of its height
  auto& body = Owner().GetOrAdd<Rigidbody>();
  body.SetMass(rigidbodyMass);
  body.SetAngularDamping(angularDamping);
  body.SetKinematic(false);
  const Sim::CylinderSurface surface = GetHitSurface();
  topplePush_ = direction * toppleImpulse;
  topplePoint_ = surface.AxisPointAt(surface.height * pushedAt);
  isToppling_ = true;
}

void BindableCylinder::OnPhysicsStep() {
  if (!isToppling_) return;
  auto* body = Owner().Get<Rigidbody>();
  // The push stays stored until a body can take it.
  if (!body || body->IsKinematic()) return;
  body->Wake();
  body->AddForceAt(topplePush_, topplePoint_, Push::Impulse);
  isToppling_ = false;
}

}  // namespace Doduva::Bola
