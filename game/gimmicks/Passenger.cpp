/*
 * Keeps one person in place on a moving machine until he is caught or thrown off. The constructor
 * stores his spot in the floor's space, and StandOn turns it back into the world for wherever the
 * floor is now. Rides has to say yes before each placing, since the placing methods use the person
 * and his controller unchecked. They also renew the hip position from which Rides measures whether
 * he was thrown away.
 */
#include "game/gimmicks/Passenger.h"

#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"

namespace Doduva {

Passenger::Passenger(Person* person, const Pose& floor) : person_(person) {
  if (!person) return;
  spot_ = floor.ToLocal(person->Owner().Position());
  facing_ = person->Owner().Rotation();
  if (!person->controller || !person->controller->TargetRoot()) return;
  leftHand_ = person->controller->TargetRoot()->Descendant("Left_Hand");
  rightHand_ = person->controller->TargetRoot()->Descendant("Right_Hand");
  RememberHips();
}

void Passenger::RememberHips() {
  const auto parts = person_->controller->Parts();
  hips_ = !parts.empty() && parts[0].animBone ? parts[0].animBone->Position() : person_->Owner().Position();
}

// False doesn't mean that he has left: felled within 0.9 m of hips_, he keeps left_ false and
// rides again once he is animated.
bool Passenger::Rides() {
  constexpr float farthest = 0.9f;  // m from where he was, as far as one falls on the spot
  if (left_ || !person_ || !person_->controller || !person_->IsActiveAndEnabled()) return false;
  if (!person_->IsCaught() && person_->controller->IsAnimDrivenPreBind()) return true;
  if (person_->IsCaught() || Distance(GimmickRagdoll::BodyPoint(person_.get()), hips_) > farthest) Leave();
  return false;
}

void Passenger::StandOn(const Pose& floor) { StandAt(floor.ToWorld(spot_), facing_); }

void Passenger::StandAt(Vec3 feet, Quat rotation) {
  person_->Owner().SetPose(feet, rotation);
  RememberHips();
}

void Passenger::HangAt(Vec3 wrists, Quat rotation) {
  constexpr float length = 1.7f;  // m from there to his feet
  SceneObject& person = person_->Owner();
  person.SetRotation(rotation);
  // Measured after the turn, since turning him moves his hands.
  const Vec3 now = leftHand_ && rightHand_ ? (leftHand_->Position() + rightHand_->Position()) * 0.5f
                                           : person.Position() + rotation * Up * length;
  StandAt(person.Position() + wrists - now, rotation);
}

void Passenger::Carry(const Person& person, const Pose& from, const Pose& to) {
  SceneObject* twin = person.controller ? person.controller->TargetRoot() : nullptr;
  if (!twin || person.IsBound()) return;
  // The turn between the poses goes on the left, so it acts in world space and keeps his own
  // heading relative to the floor.
  const Quat turn = to.rotation * Inverse(from.rotation);
  twin->SetPose(to.ToWorld(from.ToLocal(twin->Position())), turn * twin->Rotation());
}

}  // namespace Doduva
