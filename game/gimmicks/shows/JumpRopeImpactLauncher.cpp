/*
 * Tests the bound targets against the path the rope swept in each physics step, and throws whoever
 * it hits fast enough. The person thrown, and the targets in his bundle, each get a Flight, which
 * brakes their slide and notes when they have come to rest or taken too long. Flights stay in the
 * list when they are over, so nobody is launched twice, and the level-complete gate can wait for
 * them.
 */
#include "game/gimmicks/shows/JumpRopeImpactLauncher.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "game/gimmicks/PhysicsRope.h"
#include "game/gimmicks/shows/JumpRopeMath.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/KnockDown.h"
#include "game/people/shape/PersonShape.h"
#include "game/rope/CylinderHitDetector.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva {

COMPONENT(JumpRopeImpactLauncher);

using Bola::BindClusterRegistry;

void JumpRopeImpactLauncher::OnStart() {
  if (targets.empty()) targets = InLevel::People(*this, Search::Active);
}

bool JumpRopeImpactLauncher::HasLaunched(const Person& person) const {
  return std::ranges::any_of(flights_, [&](const Flight& flight) { return flight.person == &person; });
}

bool JumpRopeImpactLauncher::IsGateOpen() const {
  // Before the first launch the list is empty, for which all_of is true, so the gate is open.
  return !blockLevelCompleteUntilSettled || std::ranges::all_of(flights_, &Flight::isOver);
}

void JumpRopeImpactLauncher::OnPhysicsStep() {
  // Old flights go first: one that begins below is settled from the next step on.
  for (Flight& flight : flights_)
    if (!flight.isOver) Settle(flight);
  if (!rope || !rope->State()) return;
  for (const auto& person : targets)
    if (person && person->IsBound() && !HasLaunched(*person)) TryLaunch(*person);
}

void JumpRopeImpactLauncher::TryLaunch(Person& person) {
  const auto& state = *rope->State();
  const auto hit = Bola::Sim::CylinderHitDetector::SweptHit(state.prev, state.cur, state.arcCoord,
                                                            person.GetHitSurface(), rope->Radius() + hitRadiusBonus);
  if (!hit || hit->point.y > (state.cur.front().y + state.cur.back().y) / 2) return;  // sweeps feet, not heads
  const float dt = Time::Delta();
  const int next = std::min(hit->segmentIndex + 1, state.count - 1);
  // The rope's speed where it hit, blended between the ends of that segment: a segmentT of 0.25
  // takes three quarters from the first point. The index is clamped so that a hit on the last
  // point stays in range.
  Vec3 velocity = Lerp(state.Velocity(hit->segmentIndex, dt), state.Velocity(next, dt), hit->segmentT);
  velocity.z = -std::abs(velocity.z);  // toward the viewer, though it meets whoever turns it only on its way back
  // A touch that is too slow leaves no Flight, so the same person can still be launched in a later
  // step.
  if (Length(velocity) >= minRopeSpeed)
    Launch(person, JumpRopeMath::LaunchVelocity(velocity, hit->normal, minLaunchSpeed, maxLaunchSpeed, launchUpSpeed));
}

void JumpRopeImpactLauncher::Launch(Person& person, Vec3 velocity) {
  auto* bundle = BindClusterRegistry::TryGetBoundCluster(&person);
  if (bundle && !launchInCluster) return;
  // Only the level part is scaled; the upward speed stays as it was.
  if (bundle) velocity = Flat(velocity) * clusterLaunchScale + Up * velocity.y;
  const auto outcome = GimmickRagdoll::Launch(&person, velocity, 0, {.bound = false});
  if (!outcome) return;  // tied to something
  const Vec3 spin = KnockDown::RunOverSpinAxis(velocity) * (-tumbleDegPerSec * DegToRad);
  if (outcome == GimmickRagdoll::InRope) KnockDown::SpinAsOneBody(&person, spin);
  if (outcome == GimmickRagdoll::InBundle) {
    bundle->SetAnchorDamping(clusterAnchorDragDuringFlight, clusterAnchorAngularDragDuringFlight);
    bundle->ApplyBundleRigidStep(Zero, spin * clusterTumbleScale);
    Log::Info(fmt::format("[JumpRopeImpactLauncher] 束ヒット → 一括吹っ飛ばし 初速={:.1f}m/s", Length(velocity)), this);
  } else {
    Log::Info(fmt::format("[JumpRopeImpactLauncher] {}: 縄ヒット → 吹っ飛ばし 初速={:.1f}m/s 向き={}",
                          person.Owner().Name(), Length(velocity), ToText(Normalize(Flat(velocity)))),
              this);
  }
  // Only people in targets get a Flight; others in the bundle are neither held nor braked here.
  // The check for an earlier launch prevents a second Flight for the same person.
  for (const auto& target : targets) {
    const bool flies = target == &person || (bundle && BindClusterRegistry::TryGetBoundCluster(target.get()) == bundle);
    if (!flies || !target || HasLaunched(*target)) continue;
    target->Hold(*this);
    flights_.push_back({target});
  }
}

void JumpRopeImpactLauncher::Settle(Flight& flight) {
  const float dt = Time::Delta();
  const Rigidbody* hips = GimmickRagdoll::HipsOf(flight.person.get());
  // Without hips the speed counts as zero, so there is no braking and the rest time runs on.
  const Vec3 way = hips ? Flat(hips->Velocity()) : Zero;
  const float speed = Length(way);
  flight.seconds += dt;
  // One faster step sets the count back to zero: the rest must last restHold without a break.
  flight.restSeconds = speed < restSpeed ? flight.restSeconds + dt : 0;
  // Takes away a share of the level speed: at 3 m/s, 1.5 m/s² and a step of 0.02 s that is 0.01,
  // or 0.03 m/s. The limit of 1 stops him instead of pushing him backwards.
  if (speed > 0.001f) flight.person->shape.AddMotion(way * (-std::min(settleDecel * dt / speed, 1.0f)), Zero, Zero);
  if (flight.restSeconds < restHold && flight.seconds < maxSettleSeconds) return;
  flight.isOver = true;
  // Only a real rest changes the hold to struggling; after a timeout the one from Launch stays.
  if (flight.person && flight.restSeconds >= restHold) flight.person->Hold(*this, {.struggles = true});
}

}  // namespace Doduva
