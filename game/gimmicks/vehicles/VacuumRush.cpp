/*
 * Chooses the person the vacuum rushes at and keeps count of its rams against bundles. Pick takes
 * the nearest candidate from Choose and gives up on one pursued for too long. When the vacuum
 * touches the targeted bundle, CountRam turns the target into a ram, during which Pick does
 * nothing. A ram ends in CountRam after enough contact or in SpeedLimit after its deadline, so
 * SpeedLimit has to be called regularly or Pick could stay blocked.
 */
#include "game/gimmicks/vehicles/VacuumRush.h"

#include "engine/core/Time.h"
#include "game/gimmicks/vehicles/RobotVacuum.h"
#include "game/levels/InLevel.h"
#include "game/people/body/ActiveRagdollController.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva {

using Bola::BindCluster;

static BindCluster* BundleOf(const VacuumRush::Person& person) {
  return Bola::BindClusterRegistry::TryGetBoundCluster(&person);
}

// ---- Whom it wants -------------------------------------------------------------------------------

void VacuumRush::Clear() {
  target_ = nullptr;
  weight_ = nullptr;
}

bool VacuumRush::IsInReach(const Person& person, bool isBundle) const {
  if (GimmickRagdoll::BodyPoint(&person).y > vacuum_.FloorY() + vacuum_.rushMaxHipHeight) return false;
  // Relies on the person having hips, which Choose checks before it calls this.
  if (isBundle) return Length(GimmickRagdoll::HipsOf(&person)->Velocity()) <= vacuum_.clusterSettleSpeed;
  float lowest = Infinity;
  for (const auto& part : person.controller->Parts())
    if (part.body) lowest = std::min(lowest, part.body->Position().y);
  return lowest <= vacuum_.FloorY() + vacuum_.rushAirborneHeight;
}

VacuumRush::Choice VacuumRush::Choose() const {
  Choice best;
  float least = Infinity;
  for (const Ref<Person>& person : people_) {
    if (!person || !person->IsActiveAndEnabled() || !GimmickRagdoll::HipsOf(person.get()) || givenUp_.contains(person))
      continue;
    const BindCluster* bundle = BundleOf(*person);
    // Bundles are left alone while anybody is on the leash or once they have been rammed; a single
    // person has to pass MayLeash.
    if (bundle ? !person->IsBound() || vacuum_.leashes.Any() || IsRammed(*person) : !vacuum_.leashes.MayLeash(*person))
      continue;
    if (!IsInReach(*person, bundle)) continue;
    Choice choice{person, nullptr, GimmickRagdoll::BodyPoint(person.get()), bundle != nullptr};
    if (!bundle) choice.weight = vacuum_.leashes.NearestFloorWeight(*person).object;
    if (choice.weight) choice.aim = choice.weight->Position();
    if (vacuum_.leashes.Any() && !VacuumRoute::IsOnNarrowScreen(choice.aim, 2 * vacuum_.dragScreenMargin)) continue;
    const float distance = FlatDistance(choice.aim, vacuum_.At());
    if (distance >= least) continue;
    least = distance;
    best = choice;
  }
  return best;
}

void VacuumRush::Pick() {
  // A ram under way has no target any more, so a new choice now would draw the vacuum off the
  // bundle.
  if (IsRamming()) return;
  if (Time::Now() >= nextSearch_) {
    people_ = InLevel::People(vacuum_);
    nextSearch_ = Time::Now() + 1;
  }
  const Choice choice = Choose();
  // Clock and anchor are set just once per pursuit, while the aim below follows the person at
  // every call.
  if (choice.person && target_ != choice.person) {
    since_ = Time::Now();
    anchor_ = choice.aim;
  }
  target_ = choice.person;
  weight_ = choice.weight;
  point_ = choice.aim;
  isBundle_ = choice.isBundle;
  if (!target_ || Time::Now() - since_ <= vacuum_.rushGiveUpSeconds) return;
  givenUp_.insert(target_);
  // Marks the whole bundle; otherwise the next search could choose another of its members.
  if (isBundle_) rammed_.insert(BundleOf(*target_));
  Clear();
}

float VacuumRush::SpeedLimit() {
  if (ramming_ && Time::Now() > ramDeadline_) ramming_ = nullptr;
  if (ramming_) return vacuum_.clusterRamSpeed;
  // Without a target the distance is infinite, so no limit applies, even if isBundle_ is left over
  // from the last one. By default a bundle 1.2 m away means 0.5 m/s, one 2 m away no limit.
  const float distance = IsOn() ? FlatDistance(vacuum_.At(), Aim()) : Infinity;
  if (isBundle_) return distance <= vacuum_.clusterBrakeDistance ? vacuum_.clusterRamSpeed : Infinity;
  return distance <= vacuum_.singleBrakeDistance ? vacuum_.speed : Infinity;
}

// ---- Bundles -------------------------------------------------------------------------------------

bool VacuumRush::CountRam(const Person& person, float dt) {
  constexpr float mostSeconds = 1;
  BindCluster* bundle = BundleOf(person);
  if (!bundle) return false;
  if (ramming_ != bundle) {
    // A ram starts only against the bundle that was being pursued; brushing against another one
    // counts for nothing.
    if (!IsOn() || !isBundle_ || BundleOf(*target_) != bundle) return false;
    ramming_ = bundle;
    contact_ = 0;
    ramDeadline_ = Time::Now() + mostSeconds;
    // Noted at the start, so a ram cut short by its deadline isn't repeated either.
    rammed_.insert(bundle);
    Clear();
  }
  // Contact adds up over calls, even with gaps: at steps of 0.02 s, 0.3 s takes about 15 of them.
  contact_ += dt;
  if (contact_ < vacuum_.clusterRamSeconds) return false;
  ramming_ = nullptr;
  return true;
}

bool VacuumRush::IsRammed(const Person& person) const {
  const BindCluster* bundle = BundleOf(person);
  // The bundle being rammed right now doesn't count yet, although CountRam has already listed it.
  return bundle && ramming_ != bundle && rammed_.contains(const_cast<BindCluster*>(bundle));
}

void VacuumRush::MarkRammed(const Person& person) {
  BindCluster* bundle = BundleOf(person);
  if (!bundle) return;
  rammed_.insert(bundle);
  if (IsOn() && BundleOf(*target_) == bundle) Clear();
}

}  // namespace Doduva
