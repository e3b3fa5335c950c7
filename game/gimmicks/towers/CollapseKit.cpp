/*
 * Finds the people on a deck, throws a person off, and breaks a structure into loose bodies.
 * People are picked by testing one foot point each against a slab around the deck's top. It keeps
 * no state, so the caller decides when people are thrown and when parts come loose.
 */
#include "game/gimmicks/towers/CollapseKit.h"

#include "engine/core/Layers.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/KnockDown.h"

namespace Doduva {

bool CollapseKit::IsFootOnDeck(Vec3 foot, const Bounds& deck, float margin) {
  constexpr float below = 0.5f, above = 1;  // m
  const Vec3 low = deck.Min(), high = deck.Max();
  // With the top at 3 m, feet between 2.5 and 4 m high count, however thick the deck is.
  return Bounds::FromMinMax({low.x - margin, high.y - below, low.z - margin},
                            {high.x + margin, high.y + above, high.z + margin})
      .Contains(foot);
}

Vec3 CollapseKit::FootOf(Person& person) {
  const Vec3 hips = GimmickRagdoll::BodyPoint(&person);
  // Only the height comes from the hit surface; the place on the ground is that of the hips, so a
  // body lying across the edge counts by where its hips are.
  return {hips.x, std::min(person.GetHitSurface().basePoint.y, hips.y), hips.z};
}

std::vector<Ref<CollapseKit::Person>> CollapseKit::PeopleOn(const Component& context, const Bounds& deck,
                                                            float margin) {
  std::vector<Ref<Person>> people = InLevel::People(context, Search::Active);
  std::erase_if(people, [&](const Ref<Person>& person) { return !IsFootOnDeck(FootOf(*person), deck, margin); });
  return people;
}

bool CollapseKit::ThrowOff(Person& person, Vec3 velocity, float tumbleDegPerSecond) {
  // Only those really launched are terrified; the others are just dropped.
  if (!GimmickRagdoll::Launch(&person, velocity, tumbleDegPerSecond)) {
    GimmickRagdoll::Drop(&person);
    return false;
  }
  KnockDown::Terrify(&person, nullptr, 0);
  return true;
}

std::vector<Ref<Rigidbody>> CollapseKit::ComeApart(std::span<const Ref<SceneObject>> parts, SceneObject& base,
                                                   const Pieces& pieces) {
  // Negative when no such layer is found, and then the parts keep their own.
  const int layer = Layers::Named(pieces.layer);
  std::vector<Ref<Rigidbody>> bodies;
  std::vector<Collider*> apart;
  for (const auto& part : parts) {
    if (!part) continue;
    // Moves the part out from below the base, so that the search for what is left standing doesn't
    // find it again.
    part->SetParent(base.Parent());
    if (layer >= 0) part->SetLayerInChildren(layer);
    auto colliders = part->AllInChildren<Collider>(Search::IncludeInactive);
    // A part without a collider would fall through everything, so it gets a box.
    if (colliders.empty()) colliders.push_back(&part->Add<BoxCollider>());
    apart.insert(apart.end(), colliders.begin(), colliders.end());
    auto& body = part->GetOrAdd<Rigidbody>();
    body.SetMass(pieces.mass);
    body.SetDamping(pieces.linearDamping);
    body.SetAngularDamping(pieces.angularDamping);
    body.SetDetection(CollisionDetection::ContinuousDynamic);
    // Comes after mass, damping and detection are set, so the part starts to move with them in
    // place.
    GimmickVehicleKit::MakeDynamic(&body, Zero);
    bodies.push_back(&body);
  }
  const auto left = base.AllInChildren<Collider>(Search::IncludeInactive);
  // The inner loop stops short of i, so each pair of loose colliders is handled once. Three loose
  // and two standing ones make 3 + 6 = 9 pairs, and the number grows with the square of the loose
  // ones.
  for (std::size_t i = 0; i < apart.size(); ++i) {
    for (std::size_t j = 0; j < i; ++j) Physics::IgnorePair(*apart[i], *apart[j]);
    for (Collider* standing : left) Physics::IgnorePair(*apart[i], *standing);
  }
  return bodies;
}

}  // namespace Doduva
