/*
 * Swims the whale to and fro between two points and breaks off for whoever is bound. A running
 * leap or landing goes first; otherwise PickPrey may start an approach, and the phase decides how
 * it swims. An approach either charges at once or sinks first and comes up on the strike axis;
 * Charge then hands over to the leap or the beach landing. Afterwards it swims on or sinks and
 * comes up at an end of its route, where the sated animal may take its place.
 */
#include "engine/core/Time.h"
#include "game/animals/hunters/BoundEnemyDevour.h"
#include "game/animals/hunters/OrcaLeapDevour.h"

namespace Doduva {

namespace {
constexpr float SinkSpeed = 3;  // m/s, out of sight

float HorizontalDistance(Vec3 a, Vec3 b) { return FlatDistance(b, a); }
}  // namespace

bool OrcaLeapDevour::IsBeachPrey(const BoundEnemyDevour& prey) const {
  // Judged by where the prey is now, so the answer can change while it moves. Exactly on the
  // waterline it counts as at sea.
  return patrol && beachLandPrey && ShoreCoord(OrcaBeachLanding::MiddleOf(prey)) < 0;
}

Vec3 OrcaLeapDevour::RouteGoal() const {
  const auto& goal = towardB_ ? patrolPointB : patrolPointA;
  // Without a point it aims 1 m ahead, more than the 0.6 m at which SwimRoute turns round, so it
  // swims straight on.
  return goal ? goal->Position() : animal_.mouth + animal_.Heading();
}

void OrcaLeapDevour::BeginPatrol() {
  const Vec3 start = patrolPointA ? patrolPointA->Position() : animal_.MouthWorld();
  // Without a second point the way is zero and it keeps the direction it faces.
  const Vec3 way = patrolPointB ? Flat(patrolPointB->Position() - start) : Zero;
  leaper->SetActive(true);
  animal_.Put({start.x, SwimY(), start.z}, YawOf(DirectionOr(way, leaper->Forward())), patrolSpeed);
  animal_.Play(swimAnimState);
}

void OrcaLeapDevour::StepPatrol(float dt) {
  if (leap_) {
    StepLeap();
    // The meal ends in this frame; the next prey is picked in the next one.
    return leap_ ? void() : SwimOnAfterLeap();
  }
  if (landing_.IsRunning()) {
    landing_.Step(dt);
    return landing_.IsRunning() ? void() : ComeUpAtRoute();
  }
  PickPrey();
  switch (phase_) {
    case SwimPhase::HideToCharge:
      return HideToCharge(dt);
    case SwimPhase::Charge:
      return Charge(dt);
    case SwimPhase::HideAfterLeap:
      return HideAfterLeap(dt);
    case SwimPhase::Patrol:
      return SwimRoute(dt);
  }
}

void OrcaLeapDevour::PickPrey() {
  // The prey may vanish or go down with another during the approach. Dropping it here, before the
  // phases run, is what lets HideToCharge and Charge use approached_ without a test.
  if (isApproaching_ && (!approached_ || approached_->IsDevourStarted())) {
    isApproaching_ = false;
    phase_ = AfterMeal();
  }
  if (isApproaching_) return;
  approached_ = TakeNext();
  if (!approached_) return;
  isApproaching_ = true;
  // The timeout counts from here, so the time it takes to sink is part of it.
  approachStartTime_ = Time::Now();
  phase_ = ChargesFromHiding() ? SwimPhase::HideToCharge : SwimPhase::Charge;
}

// It goes on as if nothing were the matter, sinks, and is there.
void OrcaLeapDevour::HideToCharge(float dt) {
  animal_.Steer(RouteGoal(), HiddenY(), patrolSpeed, dt, SinkSpeed);
  if (!animal_.IsHidden()) return;
  const Vec3 prey = OrcaBeachLanding::MiddleOf(*approached_);
  const bool ashore = IsBeachPrey(*approached_);
  const Vec3 axis = ashore ? SlideAxis() : Normalize(Flat(strikeAxis));
  // Ashore the charge distance is measured from the waterline, so the run through the water is as
  // long however far inland the prey lies.
  const Vec3 from = ashore ? BeachRunUpPoint(prey, chargeDistance) : prey - axis * chargeDistance;
  animal_.Put({from.x, SwimY(), from.z}, YawOf(axis), approachSpeed);
  phase_ = SwimPhase::Charge;
}

void OrcaLeapDevour::Charge(float dt) {
  const Vec3 prey = OrcaBeachLanding::MiddleOf(*approached_), way = Flat(prey - animal_.mouth);
  const float distance = Length(way);
  const bool ashore = IsBeachPrey(*approached_), late = Time::Now() - approachStartTime_ >= approachTimeoutSeconds;
  // For the shore it is enough to reach the surge distance, where the slide begins. At sea, a
  // whale that charged out of hiding also leaps once the prey is no longer ahead, instead of
  // circling back.
  const bool arrived = ashore ? ShoreCoord(animal_.mouth) <= beachSurgeDistance
                              : distance <= strikeDistance || (ChargesFromHiding() && Dot(animal_.Heading(), way) <= 0);
  if (!late && !arrived) {
    // With a strike distance of 0.8 and a dive distance of 2.5 the dive begins 3.3 m away, is half
    // done at 2.05 m and complete at 0.8 m. Towards the shore it stays at swimming height.
    const float dive = Clamp01((strikeDistance + diveDistance - distance) / std::max(diveDistance, 1e-4f));
    return animal_.Steer(prey, ashore ? SwimY() : Lerp(SwimY(), BaseY(), dive), approachSpeed, dt, swimVerticalSpeed);
  }
  // From here the leap or the landing keeps the gate shut.
  isApproaching_ = false;
  if (ashore)
    landing_.Begin(*approached_);
  else
    BeginLeap(*approached_);
}

void OrcaLeapDevour::SwimOnAfterLeap() {
  const Vec3 forward = animal_.Facing() * Forward;
  // Pointing straight down gives no yaw, so the old one stays.
  if (LengthSquared(Flat(forward)) > 1e-6f) animal_.yaw = YawOf(forward);
  animal_.speed = Length(Flat(leapVelocity_));
  animal_.verticalSpeed = leapVelocity_.y;
  if (patrolPointA && patrolPointB)
    towardB_ = HorizontalDistance(animal_.mouth, patrolPointB->Position()) <
               HorizontalDistance(animal_.mouth, patrolPointA->Position());
  animal_.Play(swimAnimState);
  phase_ = AfterMeal();
}

void OrcaLeapDevour::HideAfterLeap(float dt) {
  // The goal moves along with it, so it sinks straight ahead.
  animal_.Steer(animal_.mouth + animal_.Heading() * 5.0f, HiddenY(), patrolSpeed, dt, SinkSpeed);
  if (animal_.IsHidden()) ComeUpAtRoute();
}

bool OrcaLeapDevour::HasEatenAll() const {
  // Prey that no longer exists counts as eaten, and so does an empty list.
  return std::ranges::all_of(preys, [](const auto& prey) { return !prey || prey->IsDevourStarted(); });
}

void OrcaLeapDevour::ComeUpAtRoute() {
  phase_ = SwimPhase::Patrol;
  if (sated && HasEatenAll()) {
    leaper->SetActive(false);
    sated->SetActive(true);
  }
  // Without both ends it rises from where it sank.
  if (!patrolPointA || !patrolPointB) return;
  const Vec3 a = patrolPointA->Position(), b = patrolPointB->Position();
  towardB_ = HorizontalDistance(animal_.mouth, a) <= HorizontalDistance(animal_.mouth, b);
  const Vec3 from = towardB_ ? a : b, to = towardB_ ? b : a;
  // It is moved while out of sight and put at hidden depth; SwimRoute then brings it up to
  // swimming height.
  animal_.Put({from.x, HiddenY(), from.z}, YawOf(to - from), patrolSpeed);
}

void OrcaLeapDevour::SwimRoute(float dt) {
  constexpr float arrived = 0.6f;  // m
  // Turned round before steering, so that it heads for the new end in the same frame.
  if (HorizontalDistance(animal_.mouth, RouteGoal()) <= arrived) towardB_ = !towardB_;
  animal_.Steer(RouteGoal(), SwimY(), patrolSpeed, dt, swimVerticalSpeed);
}

}  // namespace Doduva
