#include "game/people/bound/RollsOver.h"

#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "game/levels/floor/FloorProbe.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva::Bola {

COMPONENT(RollsOver);

using PartId = RagdollBindable::PartId;

void RollsOver::OnCreate() { person_ = Owner().Get<RagdollBindable>(); }

void RollsOver::OnPhysicsStep() {
  constexpr float rest = 0.5f;  // s
  constexpr int mostHops = 3;   // then something is in the way
  const Camera* camera = Camera::Main();
  if (hops_ == mostHops || !camera || !person_ || !person_->HasParts()) return;
  restSeconds_ = IsStill() ? restSeconds_ + Time::Delta() : 0;
  if (restSeconds_ < rest) return;
  restSeconds_ = 0;
  if (!LiesOnFloor()) return;
  const Vec3 toPlayer = Normalize(camera->Owner().Position() - person_->ClusterCenterOfMass());
  if (Dot(Facing(), toPlayer) < 0 || Dot(Spine(), toPlayer) > 0.6f) Hop(toPlayer);
}

// Of the chest; the body is turned as its animated twin would be.
Vec3 RollsOver::Facing() const {
  const auto& torso = *person_->controller->Part(PartId::Torso);
  return torso.body->Rotation() * (Inverse(torso.animBone->Rotation()) * person_->controller->TargetRoot()->Forward());
}

Vec3 RollsOver::Spine() const {
  const auto at = [&](PartId part) { return person_->controller->Part(part)->body->Position(); };
  return Normalize(at(PartId::Head) - at(PartId::Hips));
}

bool RollsOver::IsStill() const {
  constexpr float slow = 0.5f;  // m/s
  const Rigidbody& hips = *person_->controller->Part(PartId::Hips)->body;
  return !hips.IsKinematic() && Length(hips.Velocity()) < slow && person_->StandingSupportSuppressed();
}

bool RollsOver::LiesOnFloor() const {
  constexpr float low = 0.5f;  // m
  return !BindClusterRegistry::TryGetBoundCluster(person_.get()) &&
         FloorProbe::TryMeasureFloorY(person_->controller->Part(PartId::Hips)->body->Position(), low);
}

// Onto the back, and with the head not towards the player: one would see nothing but a hat.
void RollsOver::Hop(Vec3 toPlayer) {
  constexpr float upSpeed = 2.2f;  // m/s
  ++hops_;
  const Vec3 near = Normalize(Flat(toPlayer)), spine = Flat(Spine()), across = ProjectOnPlane(spine, near);
  const Vec3 side = LengthSquared(across) > 0.01f ? Normalize(across) : Cross(Up, near);
  const Vec3 spineThen = Dot(spine, near) > 0 ? Normalize(side - 0.3f * near) : Normalize(spine);
  const Quat now = LookRotation(Spine(), Facing()), then = LookRotation(spineThen, toPlayer + Up);
  Quat turn = then * Inverse(now);
  if (turn.w < 0) turn = -turn;
  const float seconds = 2 * upSpeed / std::max(-Physics::Gravity().y, 0.01f);
  person_->ApplyClusterRigidField(Up * upSpeed, glm::axis(turn) * (glm::angle(turn) / seconds),
                                  person_->ClusterCenterOfMass());
}

}  // namespace Doduva::Bola
