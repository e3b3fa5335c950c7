/*
 * Lets overlapping colliders ignore each other and makes them collide again once apart. Let stores
 * the pairs in a component on the first object, whose OnPhysicsStep checks them.
 */
#include "game/gimmicks/PassUntilApart.h"

#include "engine/physics/Physics.h"

namespace Doduva {

COMPONENT(PassUntilApart);

namespace {
// Pairs already ignored are left alone: taking them in would make them collide at the end, against
// whoever had parted them.
template <class Pairs>
void Part(Pairs& pairs, Collider& one, Collider& other) {
  if (one.IsTrigger() || other.IsTrigger() || Physics::IsPairIgnored(one, other)) return;
  Physics::IgnorePair(one, other);
  pairs.emplace_back(&one, &other);
}
}  // namespace

void PassUntilApart::Let(Collider& one, Collider& other) {
  Pairs pairs;
  Part(pairs, one, other);
  if (!pairs.empty()) one.Owner().GetOrAdd<PassUntilApart>().passing_.push_back(std::move(pairs));
}

void PassUntilApart::Let(SceneObject& one, SceneObject& other) {
  Pairs pairs;
  const auto others = other.AllInChildren<Collider>();
  for (Collider* mine : one.AllInChildren<Collider>())
    for (Collider* theirs : others) Part(pairs, *mine, *theirs);
  // Stored as one group, so that all its pairs are released together.
  if (!pairs.empty()) one.GetOrAdd<PassUntilApart>().passing_.push_back(std::move(pairs));
}

void PassUntilApart::OnPhysicsStep() {
  // A pair with a destroyed collider no longer counts as touching, so it can't hold up the rest.
  const auto touch = [](const Pair& pair) { return pair.first && pair.second && pair.first->Overlaps(*pair.second); };
  std::erase_if(passing_, [&](const Pairs& pairs) {
    if (std::any_of(pairs.begin(), pairs.end(), touch)) return false;
    for (const auto& [one, other] : pairs)
      if (one && other) Physics::IgnorePair(*one, *other, false);
    return true;
  });
}

}  // namespace Doduva
