/*
 * Waits until a person lies still on the floor, and if his face is turned from the camera, throws
 * him up a little and turns him in the air, a few times at most.
 */
#include "game/people/bound/RollsOver.h"

#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "game/levels/floor/FloorProbe.h"
#include "game/people/bound/FaceUp.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva::Bola {

COMPONENT(RollsOver);

using PartId = RagdollBindable::PartId;

void RollsOver::OnCreate() { person_ = Owner().Get<RagdollBindable>(); }

void RollsOver::OnPhysicsStep() {
  constexpr float rest = 0.5f, hopSpeed = 2.2f;  // s, m/s
  constexpr int mostHops = 3;                    // then something is in the way
  const Camera* camera = Camera::Main();
  // The count is not set back, so the hops are for the whole life of the component.
  if (hops_ == mostHops || !camera || !person_ || !person_->HasParts()) return;
  restSeconds_ = IsStill() ? restSeconds_ + Time::Delta() : 0;
  if (restSeconds_ < rest) return;
  // Spaces the tries, so the floor is probed at most once per rest.
  restSeconds_ = 0;
  if (!LiesOnFloor()) return;
  const Vec3 toPlayer = Normalize(camera->Owner().Position() - person_->ClusterCenterOfMass());
  const FaceUp::Lie lie = FaceUp::Of(*person_);
  // He may stay if his front faces the camera and his spine points at least 53 degrees away from
  // it.
  if (Dot(lie.front, toPlayer) >= 0 && Dot(lie.spine, toPlayer) <= 0.6f) return;
  ++hops_;
  person_->ApplyClusterRigidField(Up * hopSpeed, Zero, person_->ClusterCenterOfMass());
  FaceUp::Turn(*person_);
}

bool RollsOver::IsStill() const {
  constexpr float slow = 0.5f;  // m/s
  const Rigidbody& hips = *person_->controller->Part(PartId::Hips)->body;
  return !hips.IsKinematic() && Length(hips.Velocity()) < slow && person_->StandingSupportSuppressed();
}

bool RollsOver::LiesOnFloor() const {
  constexpr float low = 0.5f;  // m
  // Somebody tied into a cluster is left alone.
  return !BindClusterRegistry::TryGetBoundCluster(person_.get()) &&
         FloorProbe::TryMeasureFloorY(person_->controller->Part(PartId::Hips)->body->Position(), low);
}

}  // namespace Doduva::Bola
