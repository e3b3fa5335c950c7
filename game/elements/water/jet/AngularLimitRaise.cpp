/*
 * Raises the angular speed limits of a person's limbs and puts the old ones back when time runs
 * out or the component is disabled. A filled raised_ is what marks it as active.
 */
#include "game/elements/water/jet/AngularLimitRaise.h"

#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva::Bola {

COMPONENT(AngularLimitRaise);

void AngularLimitRaise::Hold(const RagdollBindable& person, float maxAngularSpeed, float seconds) {
  if (!person.controller) return;
  auto& raise = person.Owner().GetOrAdd<AngularLimitRaise>();
  // The longer time wins, they don't add up: with 1 s left, a call for 0.5 s changes nothing.
  raise.remaining_ = std::max(raise.remaining_, seconds);
  // Going on would store the raised limits as the old ones.
  if (raise.IsRaised()) return;
  for (const ActiveRagdoll::RagdollPart& part : person.controller->Parts()) {
    if (!part.body) continue;
    raise.raised_.push_back({part.body, part.body->MaxAngularSpeed()});
    part.body->SetMaxAngularSpeed(std::max(part.body->MaxAngularSpeed(), maxAngularSpeed));
  }
}

void AngularLimitRaise::OnPhysicsStep() {
  if (!IsRaised()) return;
  remaining_ -= Time::Delta();
  if (remaining_ <= 0) Restore();
}

void AngularLimitRaise::Restore() {
  for (const Raised& one : raised_)
    if (one.body) one.body->SetMaxAngularSpeed(one.before);
  raised_.clear();
  remaining_ = 0;
}

}  // namespace Doduva::Bola
