/*
 * Common ground for machines that run along a track: speed control, pushing people aside and the
 * response to elements. A physics step calls Drive as long as there is a Body and it hasn't come
 * loose. Electricity boosts it for a while, which raises both its cruising speed and its
 * acceleration; a magnet makes it come loose with the velocity it has, and after that it neither
 * drives nor feels elements.
 */
#include "game/gimmicks/vehicles/TrackMachine.h"

#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/KnockDown.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva {

void TrackMachine::OnEnable() { Bola::ElementFieldHub::Register(this); }
void TrackMachine::OnDisable() { Bola::ElementFieldHub::Unregister(this); }

void TrackMachine::OnPhysicsStep() {
  if (Body() && !loose_) Drive(Time::Step());
}

// ---- Driving -----------------------------------------------------------------------------------

bool TrackMachine::Boosting() const { return Time::Now() < boostUntil_; }

// Compares the way left with the braking distance: 2 m/s at a deceleration of 4 m/s² needs 0.5 m.
// A deceleration of about zero never brakes, which also avoids the division.
bool TrackMachine::ShouldBrake(float speed, float remaining, float deceleration) {
  return deceleration > 1e-4f && remaining <= speed * speed / (2 * deceleration);
}

// Gives true while it brakes, which is what HasArrived takes as braking. Braking comes before a
// boost, so a boosted machine still slows down for its stop.
bool TrackMachine::Accelerate(float cruiseSpeed, float remaining, bool canBrake, float dt) {
  if (canBrake && speed_ > 0 && ShouldBrake(speed_, remaining, brakeDeceleration)) {
    speed_ = std::max(speed_ - brakeDeceleration * dt, 0.0f);
    return true;
  }
  const bool boosting = Boosting();
  speed_ = MoveTowards(speed_, cruiseSpeed * (boosting ? boostMultiplier : 1),
                       (boosting ? boostAcceleration : acceleration) * dt);
  return false;
}

bool TrackMachine::HasArrived(float remaining, bool braking) const {
  constexpr float there = 0.01f, crawl = 0.05f;  // m, m/s
  // The crawl counts only while braking; otherwise a machine that has just set off would seem to
  // have arrived.
  return remaining <= there || (braking && speed_ <= crawl);
}

void TrackMachine::Roll(float distance) const {
  GimmickVehicleKit::SpinWheels(wheels, wheelLocalAxis, distance, wheelRadius);
}

void TrackMachine::StartBoost(Vec3 sparksAt) {
  boostUntil_ = Time::Now() + boostSeconds;
  LevelFx::Spawn(sparkFx.get(), sparksAt, sparkFxScale, 1.5f);
}

void TrackMachine::ComeLoose(Vec3 velocity) {
  if (std::exchange(loose_, true)) return;
  GimmickVehicleKit::MakeDynamic(Body(), velocity);
}

// ---- Whoever stands in its way -----------------------------------------------------------------

void TrackMachine::PushPeople(Vec3 way, float reach, float speed) {
  // Puts the near face of the box at reach ahead of the body and its bottom at the body's height.
  const Vec3 middle = Body()->Position() + way * (reach + pushHalfExtents.z) + Up * pushHalfExtents.y;
  for (Person* person : GimmickRagdoll::WithinBox(middle, pushHalfExtents, LookRotation(way))) {
    // Asked before the speed test, so somebody who is being wound stops even a machine that is too
    // slow to push.
    if (person->IsBeingWound())
      speed_ = 0;
    else if (speed < pushMinSpeed)
      continue;
    else if (person->IsBound())
      GimmickRagdoll::Launch(person, Aside(way, speed), 0);  // only those in ice fly
    else if (!toppled_.contains(person) && Push(*person, way, speed))
      toppled_.insert(person);
  }
}

Vec3 TrackMachine::Aside(Vec3 way, float speed) const {
  constexpr float along = 0.8f;  // of its own speed
  const float side = GimmickVehicleKit::SideTowardCenterX(Body()->Position(), way, pushTowardX);
  return GimmickVehicleKit::SideLaunchVelocity(way, side, pushSideSpeed, speed * along, pushUpSpeed);
}

bool TrackMachine::Push(Person& person, Vec3 way, float speed) {
  return KnockDown::ToppleStanding(&person, Aside(way, speed));
}

// ---- Elements ----------------------------------------------------------------------------------

void TrackMachine::OnElementBindReaction(Bola::BolaView& bola, Vec3 point, const Element& element) {
  React(bola, point, element->kind);
}

void TrackMachine::OnElementLanded(Bola::BolaView& bola, Vec3 point, const Element& element) {
  // A magnet acts when it binds, not when it lands; a direct hit leaves it out as well.
  if (element->kind != Kind::Magnet) React(bola, point, element->kind);
}

void TrackMachine::OnBolaObstacleHit(const Strike& strike) {
  if (Body() && strike.element && strike.element->kind != Kind::Magnet) Feel(strike.element->kind);
}

void TrackMachine::React(Bola::BolaView& bola, Vec3 point, Kind kind) {
  // Reach is tested before the claim, so a shot that has no effect here doesn't claim
  // handledShotId_.
  if (Body() && Reaches(kind, point) && GimmickVehicleKit::TryClaimShot(handledShotId_, bola.ShotId())) Feel(kind);
}

bool TrackMachine::Reaches(Kind kind, Vec3 point) const {
  // A magnet reaches it from anywhere, electricity within reactRadius over the floor, and other
  // kinds not at all.
  return kind == Kind::Magnet || (kind == Kind::Electric && FlatDistance(point, Body()->Position()) <= reactRadius);
}

void TrackMachine::Feel(Kind kind) {
  if (loose_) return;
  if (kind == Kind::Electric) Boost();
  if (kind == Kind::Magnet) ComeLoose(Velocity());
}

}  // namespace Doduva
