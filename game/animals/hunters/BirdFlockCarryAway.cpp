/*
 * Looks each frame for prey that is bound and starts one CarryFlock for each catch, then passes
 * frames and physics steps on to all flocks. claimed_ keeps whoever was taken, so the repeated
 * look starts nothing twice. Flocks stay in the list after they have left, and the phase and the
 * gate are read from it.
 */
#include "game/animals/hunters/BirdFlockCarryAway.h"

#include "engine/sound/Sound.h"
#include "game/animals/hunters/CarryFlock.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva {

COMPONENT(BirdFlockCarryAway);

BirdFlockCarryAway::BirdFlockCarryAway() = default;
BirdFlockCarryAway::~BirdFlockCarryAway() = default;

void BirdFlockCarryAway::OnStart() {
  if (prey.empty()) prey = InLevel::People(*this, Search::Active);
}

void BirdFlockCarryAway::OnFrame() {
  for (const Ref<Person>& person : prey)
    if (person && person->IsBound()) CarryOff(person.get());
  for (const auto& flock : flocks_) flock->OnFrame();
}

void BirdFlockCarryAway::OnPhysicsStep() {
  for (const auto& flock : flocks_) flock->OnPhysicsStep();
}

bool BirdFlockCarryAway::CarryOff(Person* target) {
  if (!target || !claimed_.insert(target).second) return false;
  // The whole bundle is claimed at once, or the next of its people in the same loop would call a
  // flock of his own.
  if (const Bola::BindCluster* bundle = Bola::BindClusterRegistry::TryGetBoundCluster(target))
    for (Person* other : bundle->People()) claimed_.insert(other);
  // The count is read before the new flock joins the list, so the first one gets 0.
  flocks_.push_back(std::make_unique<CarryFlock>(*this, *target, Owner(), FlockCount()));
  return true;
}

BirdFlockCarryAway::Phase BirdFlockCarryAway::CurrentPhase() const {
  return flocks_.empty() ? Phase::Waiting : flocks_.back()->CurrentPhase();
}

bool BirdFlockCarryAway::Holding() const {
  return std::any_of(flocks_.begin(), flocks_.end(), [](const auto& flock) { return flock->IsHolding(); });
}

bool BirdFlockCarryAway::IsGateOpen() const {
  return std::none_of(flocks_.begin(), flocks_.end(), [](const auto& flock) { return flock->IsBusy(); });
}

float BirdFlockCarryAway::LeaveSpeed(float elapsed, float accel, float speed) {
  // With 1.2 s to reach 3.2 m/s, it is 1.6 after 0.6 s. The tiny minimum lets an accel of 0 mean
  // full speed at once.
  return elapsed > 0 ? speed * Clamp01(elapsed / std::max(accel, 1e-4f)) : 0;
}

Vec3 BirdFlockCarryAway::LeaveDirection(float elapsed, float lift, Vec3 exit) {
  const Quat bend = FromToRotation(Up, DirectionOr(exit, Up));
  return Slerp(Quat(), bend, SmoothStep01(elapsed / std::max(lift, 1e-4f))) * Up;
}

Vec3 BirdFlockCarryAway::SlotOffset(int i, int n, float radius, float heightMin, float heightMax) {
  // Scattered without chance: the same bird gets the same place every time. Its reach lies between
  // 0.8 and 1.2 of the radius; bird 1 at 0.55 m gets about 0.52.
  const auto scattered = [i](float step) { return std::fmod(static_cast<float>(i) * step, 1.0f); };
  const float angle = static_cast<float>(i) * 2 * Pi / static_cast<float>(std::max(n, 1)) + (i % 2 ? 0.35f : 0);
  const float reach = radius * (0.8f + 0.4f * scattered(0.381966f));
  return {std::cos(angle) * reach, LerpUnclamped(heightMin, heightMax, scattered(0.618034f)), std::sin(angle) * reach};
}

}  // namespace Doduva
