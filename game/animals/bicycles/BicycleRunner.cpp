/*
 * Takes a bicycle through its phases: circling with its rider, running away without him, and
 * broken until it has been shown long enough. Each physics step goes to ride_ if there is one;
 * otherwise the runner steers round an oval itself and later leaves it along a tangent towards the
 * fence. Events from the rider, the shatter and the bindable regions change the phase between
 * steps. Several of them can report the same loss, so riderGone_ lets it take effect only once.
 */
#include "game/animals/bicycles/BicycleRunner.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "game/animals/AnimalMotion.h"
#include "game/animals/bicycles/BicycleChoreoMath.h"
#include "game/animals/bicycles/BicycleRide.h"
#include "game/animals/bicycles/BicycleShatter.h"
#include "game/animals/riding/RagdollMountRider.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/levels/InLevel.h"
#include "game/things/creatures/BindableCurveRegion.h"

namespace Doduva {

COMPONENT(BicycleRunner);

using Bola::BindableCurveRegion;

// ---- Set-up ------------------------------------------------------------------------------------

BicycleRunner::BicycleRunner() {
  ejectForwardSpeed = 2.4f;
  ejectTumbleDegPerSec = 140;
}

void BicycleRunner::OnCreate() {
  body_ = Owner().Get<Rigidbody>();
  shatter_ = Owner().Get<BicycleShatter>();
  for (auto* region : Owner().AllInChildren<BindableCurveRegion>(Search::IncludeInactive))
    regions_.emplace_back(region);
}

void BicycleRunner::OnEnable() {
  for (const auto& region : regions_)
    if (region) region->RegionBoundEvent.Add(this, &BicycleRunner::HandleRegionBound);
  if (shatter_) shatter_->BrokenEvent.Add(this, &BicycleRunner::HandleBroken);
  if (!riderBindable) return;
  riderBindable->BoundEvent().Add(this, &BicycleRunner::HandleRiderGone);
  riderBindable->DroppedOutEvent.Add(this, [this] { riderDroppedOut_ = true; });  // there is nothing to wait for
}

// Takes back what OnEnable added, so that switching off and on again doesn't leave a handler in
// twice.
void BicycleRunner::OnDisable() {
  for (const auto& region : regions_)
    if (region) region->RegionBoundEvent.Remove(this);
  if (shatter_) shatter_->BrokenEvent.Remove(this);
  if (!riderBindable) return;
  riderBindable->BoundEvent().Remove(this);
  riderBindable->DroppedOutEvent.Remove(this);
}

void BicycleRunner::OnStart() {
  if (riderBindable) GimmickVehicleKit::PassThrough(Owner(), riderBindable->Owner());
  for (const Ref<BicycleRunner>& other : InLevel::All<BicycleRunner>(*this))
    if (other.get() != this) others_.push_back(other);
  // Needs others_ filled. From here on bicycles and riders pass through one another, until one
  // loses its rider.
  PassOthers(true);
  ride_ = BicycleRide::ApplyOnStart(*this);
}

void BicycleRunner::PassOthers(bool pass) const {
  const auto crew = [](const BicycleRunner& runner) {
    std::vector<const SceneObject*> crew{&runner.Owner()};
    if (runner.riderBindable) crew.push_back(&runner.riderBindable->Owner());
    return crew;
  };
  // Pairs everyone here with everyone there: two bicycles with riders make four pairs. A bicycle
  // and its own rider are not among them, so they go on passing through each other.
  for (const Ref<BicycleRunner>& other : others_) {
    if (!other) continue;
    for (const SceneObject* mine : crew(*this))
      for (const SceneObject* theirs : crew(*other)) GimmickVehicleKit::PassThrough(*mine, *theirs, pass);
  }
}

void BicycleRunner::Enter(Phase phase) {
  phase_ = phase;
  phaseTimer_ = 0;
}

RagdollMountRider* BicycleRunner::Mount() const {
  return riderBindable ? riderBindable->Owner().Get<RagdollMountRider>() : nullptr;
}

// ---- How it runs -------------------------------------------------------------------------------

void BicycleRunner::OnPhysicsStep() {
  phaseTimer_ += Time::Step();
  // Asked before the phase is looked at, so a rider who came off without being bound starts the
  // runaway in this same step.
  if (HasLostRider()) HandleRiderGone();
  switch (phase_) {
    case Phase::Circling:
      return ride_ ? ride_->Step() : Circle(runSpeed);
    case Phase::Runaway:
      // The ride goes on stepping without its rider, as its wobble and topple are played in this
      // phase.
      return ride_ ? ride_->Step() : RunAway();
    case Phase::Crashed:
    case Phase::ShatterEject:
      if (phaseTimer_ >= crashShowSeconds) Enter(Phase::Done);
      return;
    case Phase::Done:
      return;
  }
}

void BicycleRunner::Circle(float speed) {
  const OvalCourse course = Oval(courseRadiusX, courseRadiusZ);
  const float angle = course.AngleOf(body_->Position());
  const float ahead = course.AngularSpeed(speed, angle) * lookAheadTime;
  // Aims at a point further along the oval, lookAheadTime away at this speed. The angle is taken
  // afresh from the real position, so a bicycle that was pushed off finds its way back.
  const Vec3 goal = course.PointAt(clockwise ? angle - ahead : angle + ahead) + RoundTheFallen();
  Steer(Normalize(Flat(goal - body_->Position())) * speed);
}

Vec3 BicycleRunner::RoundTheFallen() const {
  constexpr float Radius = 2.2f, FurthestAside = 0.8f;  // m
  Vec3 aside{};
  for (const Ref<BicycleRunner>& other : others_)
    if (const auto fallen = other ? other->FallenRider() : std::nullopt)
      aside += BicycleChoreoMath::AvoidOffset(body_->Position(), Owner().Forward(), *fallen, Radius, FurthestAside);
  return aside;
}

// Goes on circling, only faster, until Departs has set a direction, and then holds that one. If it
// hits nothing within crashTimeoutSeconds of leaving, it is broken half a metre ahead of itself.
void BicycleRunner::RunAway() {
  const float speed = runSpeed * runawaySpeedBoost;
  if (!departure_ && !Departs()) return Circle(speed);
  Steer(*departure_ * speed);
  if (phaseTimer_ < crashTimeoutSeconds || !shatter_ || shatter_->IsBroken()) return;
  Log::Info(fmt::format("[BicycleRunner] 激突しないまま {:.1f}s 経過。保険で崩壊させる", crashTimeoutSeconds));
  shatter_->BreakAt(Owner().Position() + *departure_ * 0.5f - Up * 0.3f);
}

// Along the course's tangent, as soon as that leads to the fence.
bool BicycleRunner::Departs() {
  const OvalCourse course = Oval(courseRadiusX, courseRadiusZ);
  const Vec3 here = body_->Position();
  // The tangent follows growing angles, so it is turned round for a clockwise course.
  const Vec3 tangent = course.TangentAt(course.AngleOf(here)) * (clockwise ? -1.0f : 1.0f);
  const auto exit = Oval(fenceRadiusX, fenceRadiusZ).ExitAngle(here, tangent);
  // The fence covers only an arc on both sides of angle zero: with a half width of 30°, an exit at
  // -20° meets it and one at 40° doesn't. After maxDepartWaitSeconds any direction will do.
  const bool reachesFence = exit && std::abs(*exit) <= fenceArcHalfDeg * DegToRad;
  if (!reachesFence && phaseTimer_ < maxDepartWaitSeconds) return false;
  if (!reachesFence)
    Log::Info(fmt::format("[BicycleRunner] 柵へ届く接線が来ないまま離脱（保険）。heading={}", ToText(tangent)), this);
  departure_ = tangent;
  // From here the timer counts towards the crash timeout in RunAway, no longer the wait for a
  // tangent.
  phaseTimer_ = 0;
  return true;
}

void BicycleRunner::Steer(Vec3 velocity) { AnimalMotion::Steer(*body_, velocity, acceleration, turnDegreesPerSecond); }

OvalCourse BicycleRunner::Oval(float radiusX, float radiusZ) const {
  return {courseCenter ? courseCenter->Position() : Zero, radiusX, radiusZ};
}

// ---- Bound, and its rider ----------------------------------------------------------------------

// Two in one rope come off their bicycles before they are bound, and a blast throws anybody off.
bool BicycleRunner::HasLostRider() const {
  const RagdollMountRider* mount = Mount();
  return !riderGone_ && mount && !mount->IsFollowing();
}

// Has a value only once the rider is off, so others steer round him on the ground but not round
// one in the saddle.
std::optional<Vec3> BicycleRunner::FallenRider() const {
  if (!riderGone_ || !riderBindable) return std::nullopt;
  const Rigidbody* hips = riderBindable->ClusterAnchorBody();
  return hips ? std::optional(hips->Position()) : std::nullopt;
}

bool BicycleRunner::LoseRider() {
  // Sets the flag and tells what it was before, so only the first caller gets true and goes on to
  // eject or to change the phase.
  if (std::exchange(riderGone_, true)) return false;
  PassOthers(false);  // who lies in their way is run over
  return true;
}

void BicycleRunner::HandleRiderGone() {
  // In any later phase the loss is only noted, so a broken bicycle doesn't start to run away.
  if (!LoseRider() || phase_ != Phase::Circling) return;
  Enter(Phase::Runaway);
  if (ride_) ride_->OnRiderBound();
}

void BicycleRunner::HandleRegionBound(BindableCurveRegion& region) {
  // With a ride the regions do nothing here, and neither do they once the bicycle is broken.
  if (ride_ || (phase_ != Phase::Circling && phase_ != Phase::Runaway)) return;
  EjectRider();
  if (shatter_) shatter_->BreakAt(Owner().Position() - Up * 0.3f, 1, region.BoundSpinWorld());
  // Comes after BreakAt, so that this phase stands even if HandleBroken has set Crashed in the
  // meantime.
  Enter(Phase::ShatterEject);
}

void BicycleRunner::HandleBroken() {
  EjectRider();
  // The pieces can no longer be wrapped by a rope.
  for (const auto& region : regions_)
    if (region) region->ExcludeFromWrap();
  Enter(Phase::Crashed);
}

void BicycleRunner::EjectRider() {
  // A rider who is already off gets no second push.
  if (LoseRider()) Eject(Mount(), Owner().Forward());
}

}  // namespace Doduva
