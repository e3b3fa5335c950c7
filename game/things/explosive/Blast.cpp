/*
 * Carries out an explosion: it throws what is near, lights and frightens, then raises the source's
 * own event and after it the shared WentOff. ThrowAround() first gathers people and loose bodies
 * from the overlap query and pushes them afterwards, so something with many colliders is thrown
 * once. VelocityAt() supplies the speeds, and a zero from it means that the target is left alone.
 */
#include "game/things/explosive/Blast.h"

#include <array>
#include <vector>

#include "engine/base/Random.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/fire/ignition/IIgnitionExplosionSource.h"
#include "game/elements/fire/ignition/IgniteOnElement.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/bound/RollsOver.h"
#include "game/people/falls/KnockDown.h"
#include "game/people/feelings/EmotionHazardSource.h"
#include "game/people/feelings/EmotionPerceptionHub.h"
#include "game/things/BindBlastMath.h"

namespace Doduva::Bola {

PerRun<Event<const Blast&>> Blast::WentOff;

void Blast::GoOff() const {
  ThrowAround();
  IgniteOnElement::LightAround(center, source);
  Frighten();
  if (auto* explosive = Explosive()) explosive->Exploded()(center);
  (*WentOff)(*this);
}

IIgnitionExplosionSource* Blast::Explosive() const {
  return source ? source->Get<IIgnitionExplosionSource>() : nullptr;
}

bool Blast::IsOneOf(const std::vector<Ref<IIgnitionExplosionSource>>& explosives) const {
  if (explosives.empty()) return true;
  auto* explosive = Explosive();  // null would be one of them that has gone
  return explosive && std::ranges::find(explosives, explosive) != explosives.end();
}

void Blast::Frighten() const {
  // A source with an EmotionHazardSource reports the explosion through that; for others, or with
  // no source, the hub is told just the place.
  auto* hazard = source ? source->Get<Emotion::EmotionHazardSource>() : nullptr;
  if (hazard)
    hazard->MarkExploded();
  else
    Emotion::EmotionPerceptionHub::NotifyHazardBurst(center);
}

// ---- Whom it throws --------------------------------------------------------------------------------

void Blast::ThrowAround() const {
  if (radius <= 0) return;
  // At 13 colliders each, 1024 places hold 78 people, less whatever else lies in the sphere.
  std::array<Collider*, 1024> room;  // a person has 13
  std::vector<RagdollBindable*> people;
  std::vector<Rigidbody*> things;
  const auto addOnce = [](auto& list, auto* one) {
    if (std::find(list.begin(), list.end(), one) == list.end()) list.push_back(one);
  };
  for (const Collider* collider : Physics::OverlapSphere(room, center, radius, layers)) {
    auto* person = KnockDown::EnemyOf(collider);
    // For a person the object of his RagdollBindable is tested, not that of the collider hit, so
    // his colliders give the same answer.
    if (source && (person ? person->Owner() : collider->Owner()).IsBelow(*source)) continue;
    Rigidbody* body = person ? GimmickRagdoll::HipsOf(person) : collider->Body();
    if (!body) continue;
    // The query has filtered the colliders by layer, but the body found through one may lie on
    // another, so the hips are checked again.
    if (person && layers.Has(body->Owner().Layer()))  // his ice lies on another one
      addOnce(people, person);
    else if (!person && !body->IsKinematic())
      addOnce(things, body);
  }
  for (Rigidbody* thing : things) {
    const auto* target = thing->Owner().InParents<IBindable>();
    // A bound target gets Zero and drops out in the next line.
    const Vec3 velocity = target && target->IsBound() ? Zero : VelocityAt(thing->WorldCenterOfMass());
    if (velocity == Zero) continue;
    thing->Wake();
    // The value is a change of speed rather than a force, so mass doesn't enter into it.
    thing->AddForce(velocity, Push::VelocityChange);
  }
  for (RagdollBindable* person : people) Throw(*person);  // last: this sets free what holds them, ice for instance
}

Vec3 Blast::VelocityAt(Vec3 point) const {
  return BindBlastMath::Velocity(center, point, radius, speed, upSpeed, Random::OnUnitSphere());
}

void Blast::Throw(RagdollBindable& person) const {
  constexpr float tumble = 200;  // degrees/s
  const Vec3 velocity = VelocityAt(GimmickRagdoll::BodyPoint(&person));
  // Launch() can refuse, for instance because of spares, and then he must not get a RollsOver.
  if (velocity == Zero || !GimmickRagdoll::Launch(&person, velocity, tumble, spares)) return;
  // Someone thrown a second time keeps the component he already has.
  person.Owner().GetOrAdd<RollsOver>();
}

}  // namespace Doduva::Bola
