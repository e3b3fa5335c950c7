/*
 * Drives a forklift to and fro on a straight route, picks up a bound person on the way out and
 * pushes him off at the far end. Drive() is a state machine: Forward may turn to Scoop and back,
 * then Unload or Wait, then Reverse and Wait again. carried_ links the phases: it decides what
 * happens at the far end, and Hold() pulls that person to the carriage after the phase has run. A
 * magnet ends the round by handing the machine to physics.
 */
#include "game/gimmicks/vehicles/ForkliftShuttle.h"

#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva {

COMPONENT(ForkliftShuttle);

ForkliftShuttle::ForkliftShuttle() {
  acceleration = 1.6f, brakeDeceleration = 2;
  wheelRadius = 0.28f;
  pushHalfExtents = {0.7f, 0.8f, 0.3f};
  pushUpSpeed = 2;
  reactRadius = 2.5f;
  boostAcceleration = 10;
}

void ForkliftShuttle::OnCreate() {
  body_ = &Owner().GetOrAdd<Rigidbody>();
  body_->SetKinematic(true);
  body_->SetInterpolate(true);
  // The route is measured from this pose and along this heading, which is kept flat, so the
  // machine's later position doesn't change it.
  start_ = {Owner().Position(), Owner().Rotation()};
  heading_ = DirectionOr(Flat(Owner().Forward()), Forward);
  // An endless time step brings the carriage to its height at once.
  if (carriage) Lift(carryHeight, Infinity);
}

void ForkliftShuttle::OnFrame() {
  if (beacon && !loose_)
    beacon->SetLocalRotation(beacon->LocalRotation() * AngleAxis(beaconDegreesPerSecond * Time::Delta(), Up));
}

// ---- Its round ---------------------------------------------------------------------------------

void ForkliftShuttle::Drive(float dt) {
  switch (phase_) {
    case Phase::Forward:
      Lift(carryHeight, dt);
      // True means that it has arrived. Until then, an empty fork looks for a load in every step.
      if (!DriveTowardEnd(1, dt)) {
        if (!carried_) FindLoad();
      } else if (carried_) {
        speed_ = 0;
        phase_ = Phase::Unload;
      } else {
        Wait(Phase::Reverse);
      }
      break;
    case Phase::Scoop:
      Scoop(dt);
      break;
    case Phase::Unload:
      // Waits here, step by step, until the carriage is down.
      if (!Lift(lowHeight, dt)) break;
      GimmickRagdoll::Launch(Unload(), heading_ * unloadPushSpeed + Up * 0.6f, 0, {.bound = false});
      Wait(Phase::Reverse);
      break;
    case Phase::Reverse:
      Lift(carryHeight, dt);
      if (DriveTowardEnd(-1, dt)) Wait(Phase::Forward);
      break;
    case Phase::Wait:
      waitTimer_ -= dt;
      if (waitTimer_ <= 0) phase_ = afterWait_;
      break;
  }
  // After the phase, so that the hold point already includes this step's lift.
  Hold(dt);
}

void ForkliftShuttle::Wait(Phase then) {
  speed_ = 0;
  afterWait_ = then;
  // waitSeconds of 0 or less still gives a short stop.
  waitTimer_ = std::max(waitSeconds, 0.01f);
  phase_ = Phase::Wait;
}

bool ForkliftShuttle::Lift(float height, float dt) const {
  constexpr float there = 0.005f;  // m
  // Without a carriage each height counts as reached, so the phases that wait for it can go on.
  if (!carriage) return true;
  Vec3 at = carriage->LocalPosition();
  at.y = MoveTowards(at.y, height, liftSpeed * dt);
  carriage->SetLocalPosition(at);
  return std::abs(at.y - height) <= there;
}

bool ForkliftShuttle::DriveTowardEnd(float direction, float dt) {
  // A function rather than a value, as s_ changes between its two calls. On a route of 6 m with s_
  // at 5.9, 0.1 m is left forward and 5.9 m in reverse.
  const auto remaining = [&] { return direction > 0 ? routeLength - s_ : s_; };
  const bool braking = Accelerate(driveSpeed, remaining(), true, dt);
  const float way = speed_ * dt * direction;
  s_ = Clamp(s_ + way, 0.0f, routeLength);
  // Set from the start pose and s_ rather than added to the body's position, so errors don't pile
  // up over many rounds.
  body_->MoveTo(start_.position + heading_ * s_, start_.rotation);
  Roll(way);
  PushPeople(heading_ * direction, direction > 0 ? frontReach : rearReach, speed_);
  return HasArrived(remaining(), braking);
}

// ---- Its load ----------------------------------------------------------------------------------

void ForkliftShuttle::FindLoad() {
  if (!carriage) return;
  for (Person* person :
       GimmickRagdoll::WithinBox(carriage->PointToWorld(scoopZoneCenter), scoopZoneHalf, carriage->Rotation())) {
    const auto ignored = ignoredUntil_.find(person);
    const Rigidbody* hips = GimmickRagdoll::HipsOf(person);
    // Takes the first who is bound, has hips that physics moves, was not let go of just now and is
    // not part of a bound cluster.
    if (!person->IsBound() || !hips || hips->IsKinematic() ||
        (ignored != ignoredUntil_.end() && Time::Now() < ignored->second) ||
        Bola::BindClusterRegistry::TryGetBoundCluster(person))
      continue;
    Load(person);
    return;
  }
}

bool ForkliftShuttle::Load(Person* person) {
  if (!person || carried_ || loose_) return false;
  carried_ = person;
  // Otherwise Hold() would read the distance from the last load's hold point as a sudden, huge
  // velocity.
  lastHold_.reset();
  phase_ = Phase::Scoop;
  speed_ = 0;
  scoopStart_ = Time::Now();
  // After carried_ is set, since LetPallet() takes the person from it.
  LetPallet(true);
  return true;
}

// Under him: it would come down on his legs, and hold him there.
void ForkliftShuttle::LetPallet(bool pass) const {
  if (carriage && carried_) GimmickVehicleKit::PassThrough(*carriage, carried_->Owner(), pass);
}

void ForkliftShuttle::Scoop(float dt) {
  const bool isLow = Lift(lowHeight, dt);
  // A limit of 0 or less means that it doesn't give up on time; a load that is gone ends the scoop
  // in any case. If he is lifted in the very step in which time runs out, he counts as lifted.
  const bool givesUp = !carried_ || (scoopGiveUpSeconds > 0 && Time::Now() - scoopStart_ > scoopGiveUpSeconds);
  const bool isLifted = isLow && carried_ && HoldReached();
  if (!isLifted && !givesUp) return;
  // Must come before Unload(), which empties carried_; after that, LetPallet() would do nothing
  // and he would go on passing through the carriage.
  LetPallet(false);
  if (!isLifted) Unload();
  phase_ = Phase::Forward;
}

ForkliftShuttle::Person* ForkliftShuttle::Unload() {
  const Ref<Person> person = std::exchange(carried_, nullptr);
  // Keeps FindLoad() from picking him up again straight away, both after a failed scoop and at the
  // far end.
  if (person) ignoredUntil_[person] = Time::Now() + reloadCooldown;
  return person.get();
}

bool ForkliftShuttle::HoldReached() const {
  constexpr float near = 0.35f;  // m
  const Rigidbody* hips = GimmickRagdoll::HipsOf(carried_.get());
  return !hips || !carriage || Distance(hips->Position(), carriage->PointToWorld(holdPoint)) <= near;
}

void ForkliftShuttle::Hold(float dt) {
  const Rigidbody* hips = GimmickRagdoll::HipsOf(carried_.get());
  if (!carriage || !hips || hips->IsKinematic()) return;
  const Vec3 hold = carriage->PointToWorld(holdPoint);
  // The hold point's own velocity, from its last two places. In the first step value_or() makes it
  // 0, and the floor under dt prevents a division by zero.
  const Vec3 velocity = (hold - lastHold_.value_or(hold)) / std::max(dt, 1e-4f);
  lastHold_ = hold;
  const Vec3 aim = ScoopAim(hips->Position(), hold, liftFirstMargin);
  Vec3 pull =
      HoldAcceleration(aim - hips->Position(), velocity - hips->Velocity(), holdStiffness, holdDamping, holdMaxAccel);
  // While he is still being raised to the detour point, his weight is cancelled on top of the
  // pull, outside the limit of holdMaxAccel.
  if (!SamePoint(aim, hold)) pull -= Physics::Gravity();
  carried_->AddClusterAcceleration(pull);
}

Vec3 ForkliftShuttle::ScoopAim(Vec3 hips, Vec3 hold, float margin) {
  // First straight up, then across. With the hold point at 0.5 m and a margin of 0.1, hips at 0.2
  // aim for 0.6 above where they are; from 0.4 on they aim for the hold point itself. A margin of
  // 0 turns the detour off.
  return margin > 0 && hips.y < hold.y - margin ? Vec3(hips.x, hold.y + margin, hips.z) : hold;
}

Vec3 ForkliftShuttle::HoldAcceleration(Vec3 positionError, Vec3 velocityError, float stiffness, float damping,
                                       float most) {
  // A damped spring: 0.1 m off at a stiffness of 60 gives 6 m/s², plus the damping's share. The
  // limit shortens the sum but keeps its direction.
  return ClampLength(positionError * stiffness + velocityError * damping, std::max(most, 0.0f));
}

// ---- Elements ----------------------------------------------------------------------------------

void ForkliftShuttle::Boost() {
  if (loose_) return;
  // Cuts a pause short, so that the boost goes into the next phase and isn't spent standing still.
  if (phase_ == Phase::Wait) phase_ = afterWait_;
  StartBoost(body_->Position() + Up);
}

void ForkliftShuttle::Feel(Kind kind) {
  if (kind == Kind::Magnet) return ReleaseToPhysics();
  TrackMachine::Feel(kind);
}

void ForkliftShuttle::ReleaseToPhysics() {
  // Again before carried_ is cleared, so that he and the carriage collide once more. He is dropped
  // without the cooldown that Unload() would note.
  LetPallet(false);
  carried_ = nullptr;
  ComeLoose(Velocity());
}

}  // namespace Doduva
