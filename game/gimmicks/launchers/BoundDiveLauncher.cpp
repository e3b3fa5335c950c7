/*
 * Throws people who have just been bound in a ballistic arc into a landing area, alone or as a
 * whole bundle. Each binding starts DiveWhenBound, which waits for the bundle to form and then
 * calls Dive. Since several members of one bundle may be waiting at once, launched_ lets only the
 * first of them throw it. The gate stays shut while somebody waits or is in flight.
 */
#include "game/gimmicks/launchers/BoundDiveLauncher.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/magnet/MagnetAttractor.h"
#include "game/elements/magnet/MagnetTargetFilter.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/KnockDown.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva {

COMPONENT(BoundDiveLauncher);

using Bola::BindCluster;
using Bola::BindClusterRegistry;

void BoundDiveLauncher::OnStart() {
  people_ = InLevel::People(*this);
  for (const auto& one : people_) {
    Person* person = one.get();
    person->BindReactionEvent.Add(this, [this, person] { woundAt_.emplace(person, Time::Now()); });
    person->BoundEvent().Add(this, [this, person] { Start(DiveWhenBound(person)); });
  }
}

// Gives -1 if no winding was recorded for him.
float BoundDiveLauncher::SinceWound(Person& person) const {
  const auto wound = woundAt_.find(&person);
  return wound == woundAt_.end() ? -1 : Time::Now() - wound->second;
}

bool BoundDiveLauncher::IsGateOpen() const { return waiting_ == 0 && Time::Now() >= airborneUntil_; }

// Takes a Ref because he may be destroyed during the waits.
Routine BoundDiveLauncher::DiveWhenBound(Ref<Person> person) {
  ++waiting_;
  const float latest = Time::Now() + clusterFormTimeout;
  const bool isMagnetic = !InLevel::All<Bola::MagnetAttractor>(*this).empty();  // the others come, and dive with him
  while ((BindClusterRegistry::IsClaimed(person.get()) || (isMagnetic && IsAnybodyFree())) && Time::Now() < latest)
    co_await NextFrame();
  co_await Seconds(launchDelay);
  // Dive follows without another wait, so a launch shuts the gate again through airborneUntil_ in
  // the same step.
  --waiting_;
  if (person) Dive(*person);
}

bool BoundDiveLauncher::IsAnybodyFree() const {
  return std::ranges::any_of(people_, [](const auto& person) {
    return person && person->Owner().IsActiveInScene() && Bola::MagnetTargetFilter::ShouldSweepEnemy(*person);
  });
}

Vec3 BoundDiveLauncher::BallisticVelocity(Vec3 from, Vec3 to, float seconds) {
  const float t = std::max(seconds, 0.05f);
  // Solves to = from + v·t + ½·g·t² for v. For 6 m on the level in 1 s, with gravity at 9.81 m/s²,
  // that is 6 m/s forward and about 4.9 m/s up.
  return (to - from) / t - Physics::Gravity() * (0.5f * t);
}

Vec3 BoundDiveLauncher::ResolveLanding(Vec3 center, Vec3 halfExtents, Vec3 start) {
  const Vec3 half = glm::abs(Flat(halfExtents));
  // The nearest point of the area to the start, at the height of its centre: with the centre at x
  // = 10 and a half extent of 2, a start at x = 5 lands at x = 8.
  return center + glm::clamp(Flat(start - center), -half, half);
}

void BoundDiveLauncher::Dive(Person& person) {
  constexpr float landing = 0.4f;  // s
  BindCluster* bundle = BindClusterRegistry::TryGetBoundCluster(&person);
  // Marked before the distance is tested, so somebody who is already close enough isn't tried
  // again either.
  if (!launched_.insert(&person).second) return;
  const Vec3 from = (bundle ? bundle->TryGetBundleCenterOfMass() : std::nullopt).value_or(person.ClusterCenterOfMass());
  const Vec3 to = ResolveLanding(Owner().PointToWorld(landingCenter), landingHalfExtents, from);
  if (FlatDistance(from, to) <= minLaunchDistance) return;

  Bola::ElementReactionApplier::EndAll(person);  // shocks and storms would hold him in the air
  const Vec3 velocity = BallisticVelocity(from, to, flightTime);
  const auto outcome = GimmickRagdoll::Launch(&person, velocity, diveSpinDegPerSec, {.bound = false});
  if (!outcome) return;
  if (outcome == GimmickRagdoll::InRope)
    KnockDown::SpinAsOneBody(&person, KnockDown::RunOverSpinAxis(velocity) * (diveSpinDegPerSec * DegToRad));
  std::string who = "単体 " + person.Owner().Name();
  float sinceWound = SinceWound(person);
  if (outcome == GimmickRagdoll::InBundle && bundle) {
    who = fmt::format("束 {}体", bundle->Members().size());
    bundle->SetAnchorDamping(clusterAnchorDragDuringFlight, clusterAnchorAngularDragDuringFlight);
    // Holds a Ref, as the bundle may be gone by the time the flight is over.
    After(flightTime + dampingRestoreDelay, [bundle = Ref<BindCluster>(bundle)] {
      if (bundle) bundle->RestoreAnchorDamping();
    });
    for (Person* other : bundle->People()) {
      Bola::ElementReactionApplier::EndAll(*other);
      // Their own waiting routines then end at the test above instead of throwing the bundle
      // again.
      launched_.insert(other);
      sinceWound = std::max(sinceWound, SinceWound(*other));
    }
  }
  Log::Info(fmt::format("[BoundDiveLauncher] {}: {} → {} 初速={} 巻き終わりから={:.2f}s", who, ToText(from), ToText(to),
                        ToText(velocity), sinceWound),
            this);
  ++launchCount_;
  airborneUntil_ = Time::Now() + flightTime + landing;
}

}  // namespace Doduva
