/*
 * Takes people through three timed lists: shocks_ for those the chain has yet to reach, drops_ for
 * those about to let go, falling_ for those on their way down. OnBodyStruck puts a struck person
 * into drops_ and, the first time, queues the others on the wire in shocks_. OnFrame then moves
 * people from list to list until they have landed or their time is up, and reports them as out.
 * The set marked_ keeps anyone from being entered for a drop twice.
 */
#include "game/gimmicks/power/PowerLineZapDrop.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/electric/RagdollZapCollapse.h"
#include "game/elements/electric/RagdollZapHandsUp.h"
#include "game/gimmicks/StunSchedule.h"
#include "game/gimmicks/power/PowerLineConductor.h"
#include "game/levels/InLevel.h"
#include "game/levels/clear/ForfeitFaint.h"
#include "game/levels/clear/ForfeitReasons.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"

namespace Doduva {

COMPONENT(PowerLineZapDrop);

namespace {
// Hands over whose time has come, in their order.
template <class Due, class Act>
void TakeDue(std::vector<Due>& waiting, const Act& act) {
  // Due entries leave the list before act runs on them, so act is free to add to the lists.
  // Whoever is gone or can't be shocked by then is left out for good.
  std::vector<Due> due;
  std::erase_if(waiting, [&](const Due& one) { return Time::Now() >= one.time && (due.push_back(one), true); });
  for (const Due& one : due)
    if (one.person && StunSchedule::CanShock(*one.person)) act(one);
}
}  // namespace

void PowerLineZapDrop::OnBodyStruck(Person& person, const Element& element, int eventId) {
  // A second strike on the same person neither adds a drop nor puts off the first.
  if (marked_.insert(&person).second) drops_.push_back({&person, Time::Now() + dropDelaySeconds, element, eventId});
  // The flag is not reset, so one chain is all that a wire gets.
  if (!std::exchange(chainStarted_, true)) StartChain(person, element, eventId);
}

void PowerLineZapDrop::StartChain(const Person& first, const Element& element, int eventId) {
  const auto* wire = Owner().Get<PowerLineConductor>();
  if (!wire) return;
  std::vector<Person*> others = wire->TouchingPeople();
  std::erase_if(others, [&](Person* other) { return marked_.contains(other); });
  const auto away = [from = GimmickRagdoll::BodyPoint(&first)](const Person* other) {
    return FlatDistance(from, GimmickRagdoll::BodyPoint(other));
  };
  std::stable_sort(others.begin(), others.end(), [&](Person* a, Person* b) { return away(a) < away(b); });
  float time = Time::Now();
  // The time adds up along the sorted list: with steps of 0.15 s and a first shock at 10 s, the
  // others follow at 10.15, 10.3 and 10.45 s.
  for (Person* other : others) shocks_.push_back({other, time += std::max(chainStepSeconds, 0.0f), element, eventId});
  Log::Info(fmt::format("[PowerLineZapDrop] {} が痺れた→残り {} 人へ電線伝いに連鎖（{:.2f}s 間隔・{:.2f}s 後に落下）",
                        first.Owner().Name(), others.size(), chainStepSeconds, dropDelaySeconds),
            this);
}

void PowerLineZapDrop::OnFrame() {
  TakeDue(shocks_, [this](const Due& due) {
    // One strike can hit several people in a row. The first of them starts the chain with the
    // others already in it; they are then marked by their own OnBodyStruck, and their turn in the
    // chain is skipped here.
    if (!marked_.insert(due.person).second) return;
    Bola::ElementReactionApplier::EnsureZapCollapse(due.person.get(), due.element, due.person->GetHitLine().Middle(),
                                                    due.eventId);
    // Element and event are left empty, as Drop needs just the person.
    drops_.push_back({due.person, Time::Now() + dropDelaySeconds});
  });
  TakeDue(drops_, [this](const Due& due) { Drop(*due.person); });
  std::erase_if(falling_, [this](const Due& fall) {
    if (!fall.person) return true;
    const float hips = GimmickRagdoll::BodyPoint(fall.person.get()).y;
    // Still high and still in time: keep waiting. Low hips or the timeout, whichever comes first,
    // ends the fall.
    if (hips > landedHipsY && Time::Now() < fall.time) return false;
    if (Bola::ForfeitFaint::DropOut(*fall.person, Bola::ForfeitReasons::PowerLine))
      Log::Info(fmt::format("[PowerLineZapDrop] {} を脱落に（腰 y={:.2f}）", fall.person->Owner().Name(), hips), this);
    return true;
  });
}

void PowerLineZapDrop::Drop(Person& person) {
  // The reactions to the shock are called off and the perches made passable before the launch, so
  // that nothing of these holds on to the body as it starts to fall.
  if (auto* collapse = person.Owner().Get<Bola::RagdollZapCollapse>()) collapse->SetEnabled(false);
  if (auto* handsUp = person.Owner().Get<Bola::RagdollZapHandsUp>()) handsUp->ForgoAnimRestore();
  PassPerches(person);
  // Whoever can't be launched is neither counted nor followed in falling_.
  if (!GimmickRagdoll::Launch(&person, {0, upSpeed, -pushSpeed}, 0)) return;
  ++droppedCount_;
  falling_.push_back({&person, Time::Now() + forfeitTimeoutSeconds});
}

void PowerLineZapDrop::PassPerches(const Person& person) const {
  const Vec3 at = GimmickRagdoll::BodyPoint(&person);
  // Inactive colliders are taken too, so that parts switched on later also pass the perch.
  const auto parts = person.Owner().AllInChildren<Collider>(Search::IncludeInactive);
  for (const auto& perch : InLevel::All<Collider>(*this)) {
    const std::string& name = perch->Owner().Name();
    // Perches are known by the names of their objects alone; one with another name keeps stopping
    // people.
    if ((name != "Perch" && name != "PerchCollider") || FlatDistance(at, perch->Owner().Position()) > perchReach)
      continue;
    for (Collider* part : parts) Physics::IgnorePair(*part, *perch);
  }
}

}  // namespace Doduva
