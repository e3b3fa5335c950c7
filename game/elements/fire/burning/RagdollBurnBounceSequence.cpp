/*
 * Moves somebody bound alone through the hops that the base class times. BoundPerson finds the
 * body, and the hips are measured for all of it. A launch turns the person face up, adds a slight
 * tumble and shows a shocked face, which stays until OnDone ends it.
 */
#include "game/elements/fire/burning/RagdollBurnBounceSequence.h"

#include "engine/base/Random.h"
#include "engine/physics/Rigidbody.h"
#include "game/people/bound/FaceUp.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva::Bola {

COMPONENT(RagdollBurnBounceSequence);

bool RagdollBurnBounceSequence::Begin(const Element& definition) {
  // The person is found first, since an accepted base Begin can't be taken back and would use up
  // the one sequence.
  if (!person_.Find(*this) || !BurnBounceSequence::Begin(definition)) return false;
  person_.bindable->SuppressBindPopOnce();
  return true;
}

std::optional<BurnBounceSequence::Motion> RagdollBurnBounceSequence::Measure() const {
  const Rigidbody* hips = person_.Hips();
  // Without hips the base finishes instead of launching, which is why Launch may use them
  // unchecked.
  return hips ? std::optional(Motion{hips->Position(), hips->Velocity()}) : std::nullopt;
}

template <class Change>
void RagdollBurnBounceSequence::ChangeVelocities(Change change) const {
  if (!person_.controller) return;
  // Kinematic parts are left out, as physics doesn't move them by their velocity.
  for (const ActiveRagdoll::RagdollPart& part : person_.controller->Parts())
    if (part.body && !part.body->IsKinematic()) part.body->SetVelocity(change(part.body->Velocity()));
}

void RagdollBurnBounceSequence::Launch(float upSpeed, Vec3 push) {
  constexpr float tumble = Pi / 8;  // rad/s
  person_.bindable->SuppressStandingSupport();
  // Each part keeps its own sideways speed but gets the same upward one, so no limb holds the body
  // back.
  ChangeVelocities([&](Vec3 velocity) { return Vec3(velocity.x, upSpeed, velocity.z) + push; });
  FaceUp::Turn(*person_.bindable);
  person_.Hips()->AddTorque(Random::OnUnitSphere() * tumble, Push::VelocityChange);
  face_.Show(Owner(), ExpressionType::Shocked, 0, false);
}

void RagdollBurnBounceSequence::StopRising() {
  ChangeVelocities([](Vec3 velocity) { return Vec3(velocity.x, std::min(velocity.y, 0.0f), velocity.z); });
}

void RagdollBurnBounceSequence::SlowDown(float keep) {
  // The fall is left as it is: (4, -3, 2) with 0.5 becomes (2, -3, 1).
  ChangeVelocities([&](Vec3 velocity) { return Vec3(velocity.x * keep, velocity.y, velocity.z * keep); });
}

}  // namespace Doduva::Bola
