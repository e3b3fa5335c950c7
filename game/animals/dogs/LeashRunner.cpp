/*
 * Runs a leashed dog between the places of a route, either once its owner is bound or for a while
 * when fire frightens it. Events set the phase and OnPhysicsStep drives it: Alerted waits, Running
 * and Dwelling alternate while CountShow measures the time, and Stopping brakes into Done, or back
 * into Waiting if the owner was not bound yet. Steering changes heading_, from which Move sets
 * both velocity and rotation. BeginLeg has to follow a change of fleeing_, since it works out the
 * leg's speed from it.
 */
#include "game/animals/dogs/LeashRunner.h"

#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/sound/Sound.h"
#include "game/animals/fish/FishingMath.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/RagdollRopeTension.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/RagdollSlipReaction.h"
#include "game/sound/SeManager.h"

namespace Doduva {

COMPONENT(LeashRunner);

using Bola::RagdollSlipReaction;

namespace {
constexpr float ShortestDwell = 0.1f;  // s
constexpr float RunClipSpeed = 3.5f;   // m/s at which its paws keep pace with the ground
constexpr float WalkingSpeed = 0.6f;   // m/s: below it its legs rest
constexpr float StandingSpeed = 0.2f;  // m/s
constexpr float LeapSpeed = 2.8f;      // m/s up
// Under 9.81 m/s² a leap at 2.8 m/s lasts 2 · 2.8 / 9.81 = 0.57 s, so the dog has time to land
// before the next.
constexpr float LeapSeconds = 0.7f;    // and down again
constexpr float LeapReach = 0.55f;     // m ahead
}  // namespace

bool LeashRunner::IsGateOpen() const {
  // A flight from fire leaves triggered_ false and so does not hold up the level; the run after
  // the owner is bound does, until Done or until CountShow opens the gate.
  return !blockLevelCompleteUntilRunEnds || !triggered_ || phase_ == Phase::Done || gateOpened_;
}

bool LeashRunner::CanBeSpooked() const {
  return phase_ == Phase::Waiting && !triggered_ && !(owner && owner->IsCaught());
}

bool LeashRunner::IsRunning() const {
  return phase_ == Phase::Running || phase_ == Phase::Dwelling || phase_ == Phase::Stopping;
}

std::optional<std::size_t> LeashRunner::PickFarthestIndex(std::span<const Vec3> points, Vec3 from) {
  std::optional<std::size_t> farthest;
  for (std::size_t i = 0; i < points.size(); ++i)
    if (!farthest || Length(Flat(points[i] - from)) > Length(Flat(points[*farthest] - from))) farthest = i;
  return farthest;
}

// ---- Set-up ------------------------------------------------------------------------------------

void LeashRunner::OnCreate() {
  body_ = Owner().Get<Rigidbody>();
  if (!leash) leash = Owner().Get<PhysicsRope>();
  if (!animator) animator = Owner().InChildren<Animator>();
}

void LeashRunner::OnEnable() {
  if (owner) owner->BoundEvent().Add(this, &LeashRunner::HandleOwnerBound);
}

void LeashRunner::OnDisable() {
  if (owner) owner->BoundEvent().Remove(this);
}

void LeashRunner::OnStart() {
  FindRoute();
  if (!owner) {
    Log::Warning("[LeashRunner] " + Owner().Name() + ": owner（飼い主）が未設定なので走り出しません", this);
    return;
  }
  TieLeash();
  if (ignoreOwnerCollision) GimmickVehicleKit::PassThrough(Owner(), owner->Owner());
  target_ = route_.empty() ? Ref<SceneObject>() : route_.back();
  legSpeed_ = runSpeed;
  heading_ = DirectionOr(Flat(Owner().Forward()), Forward);
  SetRuns(false);
  SetBarks(false);
}

void LeashRunner::FindRoute() {
  std::copy_if(runPoints.begin(), runPoints.end(), std::back_inserter(route_),
               [](const auto& point) { return bool(point); });
  // Two set points make a route; with fewer, the list is dropped for runPointA and runPointB.
  if (route_.size() >= 2) return;
  route_.clear();
  for (const Ref<SceneObject>& point : {runPointA, runPointB})
    if (point) route_.push_back(point);
}

void LeashRunner::TieLeash() {
  if (!leash) return;
  if (!ownerGrip && !gripAnchorName.empty()) ownerGrip = owner->Owner().Descendant(gripAnchorName);
  if (leash->endA.HasPin()) return;
  if (ownerGrip) return leash->Attach(RopeEndId::A, ownerGrip.get());
  Log::Warning(fmt::format("[LeashRunner] {}: 飼い主に \"{}\" が見つからずリードを繋げませんでした", Owner().Name(),
                           gripAnchorName),
               this);
}

// ---- What sets it off --------------------------------------------------------------------------

void LeashRunner::HandleOwnerBound(Bola::IBindable&) {
  // Only the first bind counts. From here on triggered_ also keeps fire from frightening the dog.
  if (std::exchange(triggered_, true)) return;
  fleeing_ = false;
  Enter(Phase::Alerted, false);
  // Comes after Enter, which clears this flag.
  SetBarks(barkOnStart);
}

void LeashRunner::OnFireSpook(Vec3 firePoint) {
  if (!CanBeSpooked()) return;
  fleeing_ = true;
  fleeElapsed_ = 0;
  firePoint_ = firePoint;
  ++fleeCount_;
  Enter(Phase::Running, true);
  BeginLeg(FarthestFrom(firePoint), true);
  ResetBarking();
  if (tripOwnerOnFlee) TripOwner();
}

void LeashRunner::TripOwner() {
  if (!owner || !RagdollSlipReaction::Trip(owner.get(), ownerTripSeconds, ownerTripKickSpeed,
                                           Bola::ElementReactionApplier::ClaimFieldEventId()))
    return;
  ownerTension_ = owner->Owner().InChildren<RagdollRopeTension>();
  if (ownerTension_) ownerTension_->SetReceiveBeforeBound(true);
}

// Who stands holds his dog; who lies is dragged along.
void LeashRunner::UpdateOwnerTension() {
  if (!ownerTension_) return;
  const auto* slip = owner ? owner->Owner().Get<RagdollSlipReaction>() : nullptr;
  // The early pull lasts while he is down and unbound; standing up, being bound or being gone ends
  // it, and clearing the pointer makes that happen once per trip.
  if (slip && slip->IsDown() && !owner->IsBound()) return;
  ownerTension_->SetReceiveBeforeBound(false);
  ownerTension_ = nullptr;
}

void LeashRunner::Enter(Phase phase, bool runs) {
  phase_ = phase;
  phaseTimer_ = 0;
  SetBarks(false);
  SetRuns(runs);
}

void LeashRunner::BeginRun() {
  runElapsed_ = 0;
  if (leash && leash->endA.HasPin()) owner->SuppressStandingSupport();  // off his feet, if he still holds on
  Enter(Phase::Running, true);
  BeginLeg(FarthestFrom(Owner().Position()), true);
  ResetBarking();
}

void LeashRunner::BeginLeg(SceneObject* target, bool snap) {
  target_ = target;
  stuck_.Begin();
  legSpeed_ = runSpeed * Random::Range(speedJitter.x, speedJitter.y) * (fleeing_ ? fleeSpeedScale : 1);
  // Snapping turns the run at once; otherwise SteerToTarget brings the heading round step by step.
  if (snap && target) heading_ = DirectionOr(Flat(target->Position() - Owner().Position()), heading_);
}

SceneObject* LeashRunner::FarthestFrom(Vec3 point) const {
  std::vector<Vec3> places;
  // A place that is gone counts as the point itself, at distance 0, so that indices still match
  // route_.
  for (const Ref<SceneObject>& place : route_) places.push_back(place ? place->Position() : point);
  const auto farthest = PickFarthestIndex(places, point);
  return farthest ? route_[*farthest].get() : nullptr;
}

// Any but this one. While it flees, not through the fire either.
SceneObject* LeashRunner::NextPoint() const {
  std::vector<SceneObject*> others;
  // The current target is left out unless it is the whole route, so a route of one place sends the
  // dog back there.
  for (const Ref<SceneObject>& place : route_)
    if (place && (place != target_ || route_.size() == 1)) others.push_back(place.get());
  const auto nearer = [&](const SceneObject* a, const SceneObject* b) {
    return Distance(a->Position(), firePoint_) < Distance(b->Position(), firePoint_);
  };
  // Drops the place nearest the fire, but not the last one left: of two at 2 m and 6 m from it,
  // the farther remains.
  if (fleeing_ && others.size() > 1) others.erase(std::min_element(others.begin(), others.end(), nearer));
  return others.empty() ? nullptr : others[static_cast<std::size_t>(Random::Range(0, static_cast<int>(others.size())))];
}

// ---- How it runs -------------------------------------------------------------------------------

void LeashRunner::OnPhysicsStep() {
  const float dt = Time::Delta();
  phaseTimer_ += dt;
  UpdateOwnerTension();
  switch (phase_) {
    case Phase::Waiting:
      return HoldStill();
    case Phase::Alerted:
      HoldStill();
      if (phaseTimer_ >= startDelay) BeginRun();
      return;
    case Phase::Running:
      Run(dt);
      Bark(dt);
      return CountShow(dt);
    case Phase::Dwelling:
      Dwell(dt);
      Bark(dt);
      CountShow(dt);
      // CountShow may just have moved on to Stopping; without the check on the phase the dog would
      // start running again.
      if (phase_ == Phase::Dwelling && phaseTimer_ >= dwellSeconds_) Enter(Phase::Running, true);
      return;
    case Phase::Stopping:
      Brake(dt);
      // After a flight the dog waits and can be frightened anew; after the run that its owner set
      // off it is done.
      if (Speed() < StandingSpeed) Enter(triggered_ ? Phase::Done : Phase::Waiting, false);
      return;
    case Phase::Done:
      return;
  }
}

void LeashRunner::CountShow(float dt) {
  float& elapsed = fleeing_ ? fleeElapsed_ : runElapsed_;
  elapsed += dt;
  if (elapsed < (fleeing_ ? fleeSeconds : runDuration)) return;
  // An endless run opens the gate after runDuration and goes on; a flight still ends after
  // fleeSeconds.
  if (runForever && !fleeing_) {
    gateOpened_ = true;
    return;
  }
  fleeing_ = false;
  Enter(Phase::Stopping, false);
}

float LeashRunner::Speed() const { return Length(Flat(body_->Velocity())); }

// Keeps the vertical speed, so that a dog in the air still falls.
void LeashRunner::HoldStill() { body_->SetVelocity(Up * body_->Velocity().y); }

void LeashRunner::Run(float dt) {
  if (target_ && FlatDistance(target_->Position(), body_->Position()) <= arriveDistance) {
    dwellSeconds_ = Random::Range(dwellRange.x, dwellRange.y);
    // The next target is chosen before the pause, so Dwell already turns the dog toward it while
    // braking.
    BeginLeg(NextPoint(), false);
    if (dwellSeconds_ >= ShortestDwell) {
      // Set directly rather than by Enter, which would stop the legs at once; Dwell stops them
      // below WalkingSpeed.
      phase_ = Phase::Dwelling;
      phaseTimer_ = 0;
      return Dwell(dt);
    }
  }
  if (!target_) return HoldStill();
  const float speed = SteerToTarget(dt) * legSpeed_;
  Move(MoveTowards(Speed(), speed, acceleration * dt), dt);
  LeapOverOwner(dt);
  if (stuck_.IsStuck(body_->Position(), legSpeed_ / 3)) BeginLeg(NextPoint(), false);
}

// He lies in its way as often as not.
void LeashRunner::LeapOverOwner(float dt) {
  leapTimer_ -= dt;
  if (leapTimer_ > 0 || !GimmickRagdoll::IsWithin(owner.get(), body_->Position() + heading_ * LeapReach, 0.35f)) return;
  leapTimer_ = LeapSeconds;
  // Replaces the vertical speed instead of adding to it, so a leap starts at 2.8 m/s however the
  // dog was rising or falling.
  body_->SetVelocity(Flat(body_->Velocity()) + Up * LeapSpeed);
}

void LeashRunner::Dwell(float dt) {
  SteerToTarget(dt);
  Brake(dt);
  if (Speed() < WalkingSpeed) SetRuns(false);
}

void LeashRunner::Brake(float dt) { Move(MoveTowards(Speed(), 0, stopDeceleration * dt), dt); }

float LeashRunner::SteerToTarget(float dt) {
  const Vec3 way = target_ ? target_->Position() - body_->Position() : heading_;
  const auto [heading, angle] = FishingMath::SteerHeading(heading_, way, steerSpeedDeg, dt);
  heading_ = heading;
  return FishingMath::TurnSpeedScale(angle, turnSpeedScale);
}

void LeashRunner::Move(float speed, float dt) {
  body_->SetVelocity(heading_ * speed + Up * body_->Velocity().y);
  // The way follows heading_ at once, while the body turns after it by at most turnSpeedDeg per
  // second.
  body_->TurnTo(RotateTowards(body_->Rotation(), LookRotation(heading_), turnSpeedDeg * dt));
  // At 3.5 m/s the rate is 1; below 1.4 m/s it stays at 0.4, so slow legs do not freeze.
  if (animator) animator->SetFloat("runRate", std::max(speed / RunClipSpeed, 0.4f));
}

// ---- Voice and legs ----------------------------------------------------------------------------

void LeashRunner::ResetBarking() {
  barkDone_ = false;
  barkTimer_ = 0;
  barkRemaining_ = 0;
}

void LeashRunner::Bark(float dt) {
  if (!barkSe || barkDone_) return;
  // Between bursts barkRemaining_ is 0 and barkTimer_ runs down; then a burst opens and its first
  // bark sounds in the same step. With a count of 3 and an interval of 0.2 s, barks come at about
  // 0, 0.2 and 0.4 s, and then a new pause is drawn.
  if (barkRemaining_ == 0) {
    barkTimer_ -= dt;
    if (barkTimer_ > 0) return;
    barkRemaining_ = std::max(barkBurstCount, 1);
    barkBurstTimer_ = 0;
  }
  barkBurstTimer_ -= dt;
  if (barkBurstTimer_ > 0) return;
  SeManager::Instance().PlayVaried(barkSe, barkVolume, 1 - barkPitchJitter, 1 + barkPitchJitter);
  barkBurstTimer_ = barkBurstInterval;
  if (--barkRemaining_ > 0) return;
  // Without barkRepeat there is one burst until ResetBarking.
  barkDone_ = !barkRepeat;
  barkTimer_ = Random::Range(barkIntervalRange.x, barkIntervalRange.y);
}

void LeashRunner::SetRuns(bool runs) {
  if (animator) animator->SetBool(runBoolName, runs);
}

void LeashRunner::SetBarks(bool barks) {
  if (animator) animator->SetBool(barkBoolName, barks);
}

}  // namespace Doduva
