/*
 * Gives a bicycle its alternative ride and holds what the variants share: mode, yaw, lean, and the
 * reactions to hits and breaking. ApplyOnStart picks the variant, whose AddTo calls Take to
 * connect runner, tuning and events. After that the derived class decides on speed and direction,
 * calling TurnToward before ApplyPose, which only passes on the angles kept here. Events can
 * change the mode between two steps, so a step has to begin by looking at it.
 */
#include "game/animals/bicycles/BicycleRide.h"

#include "engine/core/EnumNames.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "game/animals/bicycles/BicycleRideA.h"
#include "game/animals/bicycles/BicycleRideB.h"
#include "game/animals/bicycles/BicycleShatter.h"
#include "game/animals/bicycles/BicycleWanderMath.h"
#include "game/animals/riding/RagdollMountRider.h"
#include "game/levels/ExclusiveKeys.h"
#include "game/levels/InLevel.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFeatureKeys.h"
#include "game/things/creatures/BindableCurveRegion.h"

namespace Doduva {

using Bola::BindableCurveRegion;
using RideKeys = ExclusiveKeys<LevelFeatureKeys::BicycleRideA, LevelFeatureKeys::BicycleRideB>;

BicycleRide* BicycleRide::ApplyOnStart(BicycleRunner& runner) {
  const Level* level = runner.Owner().InParents<Level>(Search::IncludeInactive);
  if (!level || level->TemplateName() != LevelName) return nullptr;
  switch (RideKeys::ResolveArm(&runner)) {
    case FeatureArm::A:
      return &BicycleRideA::AddTo(runner);
    case FeatureArm::B:
      return &BicycleRideB::AddTo(runner);
    case FeatureArm::None:
      return nullptr;
  }
  return nullptr;
}

void BicycleRide::WarnOfDefaults(std::string_view path) {
  // "Tuning/BicycleRideATuning" gives "BicycleRideATuning" as the asset and "BicycleRideA" as the
  // ride.
  const std::string_view tuning = path.substr(path.rfind('/') + 1), ride = tuning.substr(0, tuning.rfind("Tuning"));
  Log::Warning(fmt::format("[{}Feature] Resources/{}.asset が無い。既定値で走る", ride, tuning));
}

// Only the address of the tuning is kept, so the derived class has to own it for as long as the
// ride lives.
void BicycleRide::Take(BicycleRunner& runner, const BicycleRideTuning& tuning) {
  runner_ = &runner;
  tuning_ = &tuning;
  body_ = Owner().Get<Rigidbody>();
  yawDeg_ = YawOf(Owner().Forward());
  for (auto* region : Owner().AllInChildren<BindableCurveRegion>(Search::IncludeInactive))
    region->RegionHitEvent.Add(this, &BicycleRide::HandleHit);
  BicycleShatter* shatter = Shatter();
  if (!shatter) return;
  // The bicycle's own limit is swapped for that of riding and kept, so that Enter can put it back.
  breakSpeedAlone_ = std::exchange(shatter->breakRelativeSpeed, tuning.ridingBreakRelativeSpeed);
  shatter->BrokenEvent.Add(this, &BicycleRide::HandleBroken);
}

// Searched until somebody is found, then kept: a ride added later is missing from the list, and
// one that is destroyed leaves an empty reference, for which callers must check.
const std::vector<Ref<BicycleRide>>& BicycleRide::Others() {
  if (others_.empty())
    for (const Ref<BicycleRide>& ride : InLevel::All<BicycleRide>(*this))
      if (ride.get() != this) others_.push_back(ride);
  return others_;
}

// ---- How it moves ------------------------------------------------------------------------------

void BicycleRide::Enter(Mode mode) {
  // The exchange yields the mode that is being left, so the limit is restored just when riding
  // ends.
  if (std::exchange(mode_, mode) == Mode::Ride && Shatter()) Shatter()->breakRelativeSpeed = breakSpeedAlone_;
  modeSince_ = Time::Now();
}

float BicycleRide::ModeSeconds() const { return Time::Now() - modeSince_; }

void BicycleRide::TurnToward(Vec3 direction, float degreesPerSecond) {
  const float before = yawDeg_;
  yawDeg_ = MoveTowardsAngle(yawDeg_, YawOf(direction), degreesPerSecond * Time::Step());
  // Taken from the turn actually made, not from the one allowed, so the lean belongs to the real
  // curve. DeltaAngle takes the short way: from 359 to 1 degree is 2, not −358.
  const float yawRate = DeltaAngle(before, yawDeg_) / Time::Step() * DegToRad;
  leanDeg_ = MoveTowards(leanDeg_, BicycleWanderMath::LeanDeg(speed_, yawRate, tuning_->maxLeanDeg),
                         tuning_->leanRateDegPerSec * Time::Step());
}

void BicycleRide::ApplyPose(float extraRollDeg) {
  // Yaw is applied outside the roll, so it rolls about its own length wherever it heads. A
  // positive lean is to the right, hence the minus. The rider is told the lean without the extra
  // roll.
  body_->TurnTo(AngleAxis(yawDeg_, Up) * AngleAxis(-leanDeg_ - extraRollDeg, Forward));
  if (RagdollMountRider* mount = runner_->Mount()) mount->SetExtraRollDeg(-leanDeg_);
}

// ---- How it ends -------------------------------------------------------------------------------

float BicycleRide::FallSide() {
  // Less than a degree of lean says nothing about the side, so chance decides.
  if (std::abs(leanDeg_) > 1) return Sign(leanDeg_);
  return random_.Value() < 0.5f ? -1.0f : 1.0f;
}

bool BicycleRide::Break(Vec3 place, float forceScale) {
  BicycleShatter* shatter = Shatter();
  if (!shatter || shatter->IsBroken()) return false;
  shatter->BreakAt(place - Up * 0.3f, forceScale);
  return true;
}

void BicycleRide::HandleBroken() {
  // Has to be told before Enter, which overwrites the mode and restarts its seconds.
  Log::Info(fmt::format("[{}] {} 崩壊（様子={}・{:.1f}s）", Type().name, Owner().Name(), ToText(mode_), ModeSeconds()));
  Enter(Mode::Broken);
}

void BicycleRide::HandleHit(BindableCurveRegion& region) {
  if (mode_ == Mode::Flying || mode_ == Mode::Broken || !Shatter()) return;
  runner_->EjectRider();
  Vec3 way = region.LastHit() ? Flat(region.LastHit()->velocity) : Zero;
  // Slower than 1 cm/s, the hit has no useful direction; the bicycle then flies away from the
  // frame's origin.
  if (LengthSquared(way) < 1e-4f) way = Flat(Place() - GroundFrame::Current().origin);
  Fly(DirectionOr(way, Forward), region.LastHit() ? region.LastHit()->point : body_->WorldCenterOfMass());
  Enter(Mode::Flying);
}

}  // namespace Doduva
