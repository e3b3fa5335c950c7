/*
 * Lets a flying piece of litter fasten itself to the person it hits. OnPhysicsStep notes when the
 * piece got its body, OnContactBegin weighs age and speed against that moment, BoneToStickTo picks
 * what to hang on, and StickTo turns the piece into a mere child of that bone. Sticking happens
 * once and is not undone here.
 */
#include "game/things/TrashCling.h"

#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/figure/SuitVisualRetarget.h"

namespace Doduva::Bola {

COMPONENT(TrashCling);

bool TrashCling::ShouldStick(bool hasLiveBody, float age, float grace, float window, float relativeSpeed,
                             float minSpeed) {
  // With the default values a hit at 3 m/s sticks 2 s after launch, but not after 0.05 s (grace)
  // or after 7 s (window).
  return hasLiveBody && age >= grace && (window <= 0 || age <= window) && relativeSpeed >= minSpeed;
}

void TrashCling::OnPhysicsStep() {
  if (launchTime_ < 0 && Owner().Get<Rigidbody>()) launchTime_ = Time::Now();
}

void TrashCling::OnContactBegin(const Contact& contact) {
  if (stuck_) return;
  const auto* body = Owner().Get<Rigidbody>();
  const float age = launchTime_ < 0 ? 0 : Time::Now() - launchTime_;
  if (!ShouldStick(body && !body->IsKinematic(), age, stickGraceSeconds, stickWindowSeconds,
                   Length(contact.relativeVelocity), minStickSpeed))
    return;
  if (SceneObject* bone = BoneToStickTo(contact))
    StickTo(*bone, contact.points.empty() ? Zero : contact.points.front().normal);
}

SceneObject* TrashCling::BoneToStickTo(const Contact& contact) {
  const Component* struck = contact.otherBody;
  if (!struck) struck = contact.other;
  // A piece that already sticks is a child of somebody's bone, so without this test litter would
  // pile up on litter.
  if (!struck || struck->Owner().InParents<TrashCling>()) return nullptr;
  const auto* person = struck->Owner().InParents<RagdollBindable>();
  if (!person) return nullptr;
  // Climbs from the struck object up to and including the person, and takes the first node for
  // which the suit has a bone. Without a suit or a match the struck object itself carries the
  // piece.
  if (const auto* suit = ActiveRagdoll::SuitVisualRetarget::FindBodyRetarget(person))
    for (const SceneObject* node = &struck->Owner(); node; node = node == &person->Owner() ? nullptr : node->Parent())
      if (SceneObject* seen = suit->FindSuitBoneFor(node)) return seen;
  return &struck->Owner();
}

void TrashCling::StickTo(SceneObject& bone, Vec3 outward) {
  stuck_ = true;
  if (surfaceOffset > 0 && LengthSquared(outward) > 1e-6f)
    Owner().SetPosition(Owner().Position() + Normalize(outward) * surfaceOffset);
  for (Collider* collider : Owner().AllInChildren<Collider>(Search::IncludeInactive)) collider->SetEnabled(false);
  // There is a body here, since ShouldStick demands a live one.
  auto& body = *Owner().Get<Rigidbody>();
  body.SetKinematic(true);
  body.SetDetectCollisions(false);
  Destroy(&body);
  Owner().SetParent(&bone);
}

}  // namespace Doduva::Bola
