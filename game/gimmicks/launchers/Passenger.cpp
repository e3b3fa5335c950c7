/*
 * Places a person by his feet or by his wrists and tells whether he still rides. Each placing
 * notes his hips, from which Rides measures how far he has fallen. Ask Rides first, as the placing
 * methods don't check for a person.
 */
#include "game/gimmicks/launchers/Passenger.h"

#include "game/gimmicks/GimmickRagdoll.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva {

Passenger::Passenger(Person* person) : person_(person) {
  if (!person || !person->controller || !person->controller->TargetRoot()) return;
  leftHand_ = person->controller->TargetRoot()->Descendant("Left_Hand");
  rightHand_ = person->controller->TargetRoot()->Descendant("Right_Hand");
  RememberHips();
}

void Passenger::RememberHips() {
  const auto parts = person_->controller->Parts();
  hips_ = !parts.empty() && parts[0].animBone ? parts[0].animBone->Position() : person_->Owner().Position();
}

bool Passenger::Rides() {
  constexpr float farthest = 0.9f;  // m from where he was, as far as one falls on the spot
  if (!person_ || !person_->controller || !person_->IsActiveAndEnabled()) return false;
  if (!person_->IsCaught() && person_->controller->IsAnimDrivenPreBind()) return true;
  // Knocked loose but still within 0.9 m, he doesn't ride, yet Leave isn't called.
  if (person_->IsCaught() || Distance(GimmickRagdoll::BodyPoint(person_.get()), hips_) > farthest) Leave();
  return false;
}

void Passenger::StandAt(Vec3 feet, Quat rotation) {
  person_->Owner().SetPose(feet, rotation);
  RememberHips();
}

void Passenger::HangAt(Vec3 wrists, Quat rotation) {
  constexpr float length = 1.7f;  // m from there to his feet
  SceneObject& person = person_->Owner();
  person.SetRotation(rotation);
  // Measured after the turn, which moves the hands as well. If their middle is at 2.7 m and the
  // wrists belong at 3 m, he is lifted by 0.3 m.
  const Vec3 now = leftHand_ && rightHand_ ? (leftHand_->Position() + rightHand_->Position()) * 0.5f
                                           : person.Position() + rotation * Up * length;
  StandAt(person.Position() + wrists - now, rotation);
}

}  // namespace Doduva
