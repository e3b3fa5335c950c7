/*
 * Steers a ridden bicycle by adding up weighted wishes, and leaves it to the physics engine once
 * the rider is gone or a bola has hit it. While ridden, each step chooses a speed, sums the
 * directions, turns toward the sum and sets the velocity. Losing the rider leads to coasting, a
 * hit to flying, and both end in Break, by tilt, by landing or at the latest by a timeout. The
 * speed is shared state: choosing it, braking for others and estimating the turning circle build
 * on each other within one step, so their order matters.
 */
#include "game/animals/bicycles/BicycleRideA.h"

#include "engine/base/Curve.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "game/animals/bicycles/BicycleShatter.h"
#include "game/animals/bicycles/BicycleWanderMath.h"

namespace Doduva {

COMPONENT(BicycleRideA);
ASSET(BicycleRideATuning);

BicycleRideA& BicycleRideA::AddTo(BicycleRunner& runner) {
  auto& ride = runner.Owner().GetOrAdd<BicycleRideA>();
  // Loaded before Take, which keeps a plain pointer to it; the shared pointer in the ride keeps it
  // alive.
  ride.tuning_ = LoadTuning<BicycleRideATuning>(TuningResourcePath);
  ride.Take(runner, *ride.tuning_);
  ride.noiseSeed_ = Random::Range(0.0f, 1000.0f);
  ride.speed_ = ride.tuning_->speedMin;
  return ride;
}

void BicycleRideA::Step() {
  switch (CurrentMode()) {
    case Mode::Ride:
      return Ride();
    case Mode::Coast:
      return Coast();
    default:
      // Flying ends here if no landing has broken it. For a broken one the call is repeated
      // without effect, as Break refuses a second time.
      if (ModeSeconds() >= tuning_->flightTimeoutSeconds) Break(Place());
  }
}

// ---- Ridden ------------------------------------------------------------------------------------

void BicycleRideA::Ride() {
  constexpr float RetreatSeconds = 1.5f;
  const GroundFrame frame = GroundFrame::Current();
  rideTime_ += Time::Step();
  sinceNear_ = frame.Depth(Place()) <= tuning_->nearDepth ? 0 : sinceNear_ + Time::Step();

  const float halfWidth = HalfWidthAhead(frame);
  // Comes before the steering, whose look ahead and turning circle depend on the new speed.
  ChooseSpeed(halfWidth);
  Vec3 steer = Wander() + AlongLane(frame, halfWidth) + TowardCamera(frame) + RoundOthers();
  // Added last, because it looks along the sum of the other wishes to see where they would lead.
  steer += BackIntoPicture(frame, steer);
  if (stuck_.IsStuck(Place(), speed_ / 3)) {
    retreatsUntil_ = rideTime_ + RetreatSeconds;
    stuck_.Begin();
  }
  const bool retreats = rideTime_ < retreatsUntil_;
  if (retreats) steer = frame.forward;  // to the back of the picture, where there is room
  if (LengthSquared(steer) > 1e-6f) TurnToward(SwingInwards(frame, steer), tuning_->yawRateMaxDeg);

  const Vec3 way = retreats ? frame.forward : Heading();  // backwards if it can't turn where it stands
  // The vertical speed is left as it is, or gravity could never build up a fall.
  Body().SetVelocity(way * speed_ + Up * Body().Velocity().y);
  ApplyPose();
}

// Of the narrowest place between here and where it will be soon.
float BicycleRideA::HalfWidthAhead(const GroundFrame& frame) const {
  // At 3 m/s toward the camera from a depth of 8 m, the place a second ahead is at 5 m, and the
  // width there counts already.
  const float soon = frame.Depth(Place() + Heading() * (speed_ * tuning_->turnLookAheadSeconds));
  const float depth = std::max(std::min(frame.Depth(Place()), soon), tuning_->depthMin);
  return frame.HalfWidth(depth) * tuning_->safeFraction;
}

void BicycleRideA::ChooseSpeed(float halfWidth) {
  // Stretches the middle half of the noise over the whole range: 0.25 gives the least speed, 0.5
  // the middle, 2.8 m/s by default, and 0.75 the greatest. What lies beyond is held at the ends.
  const float mood = (Noise(noiseSeed_, rideTime_ * tuning_->speedNoiseFrequency) - 0.25f) * 2;
  const float turnable =
      BicycleWanderMath::TurnLimitedSpeed(halfWidth, tuning_->yawRateMaxDeg * DegToRad, tuning_->turnMinSpeed);
  const float wanted = std::min(Lerp(tuning_->speedMin, tuning_->speedMax, mood), turnable);
  // By default it slows down twice as hard as it speeds up, so that it is slow enough before the
  // narrow place comes.
  speed_ = MoveTowards(speed_, wanted,
                       (wanted >= speed_ ? tuning_->acceleration : tuning_->turnBrakeDeceleration) * Time::Step());
}

Vec3 BicycleRideA::Wander() {
  // Small random changes add up, so the direction drifts instead of trembling.
  wanderAngleDeg_ += random_.Range(-1, 1) * tuning_->wanderJitterDeg * Time::Step();
  const Vec3 aside = AngleAxis(wanderAngleDeg_, Up) * Heading();
  // With a circle of 1.2 m at 2 m ahead, the wish is never more than about 37 degrees off the
  // heading. Normalised, it has the weight 1 against which the others are set.
  return Normalize(Heading() * tuning_->wanderCircleDistance + aside * tuning_->wanderCircleRadius);
}

Vec3 BicycleRideA::AlongLane(const GroundFrame& frame, float halfWidth) const {
  // With half a width of 1 m where 2.5 m are wanted, this is 0.6, a pull of 0.9 by default. The
  // sign keeps it going the way along the depth that it already has.
  const float narrow = Clamp01(1 - halfWidth / std::max(tuning_->laneHalfWidth, 0.01f));
  return frame.forward * (Sign(Dot(frame.forward, Heading())) * narrow * tuning_->laneWeight);
}

Vec3 BicycleRideA::TowardCamera(const GroundFrame& frame) const {
  if (sinceNear_ < tuning_->nearPullAfterSeconds) return Zero;
  const float aside = tuning_->HalfWidth(frame, tuning_->nearTargetDepth) * 0.6f;
  // Moves sideways only as far as needed to get within the middle 0.6 of the width there. The pull
  // stops once the near depth is reached, since that sets the seconds back to 0.
  const Vec3 goal = frame.PointAt(Clamp(frame.Lateral(Place()), -aside, aside), tuning_->nearTargetDepth);
  return Normalize(Flat(goal - Place())) * tuning_->nearWeight;
}

Vec3 BicycleRideA::KeepApart(Vec3 other, float radius) const {
  const Vec3 away = Flat(Place() - other);
  const float distance = Length(away);
  // Grows from 0 at the radius, so nothing jerks on entering it: at 1.1 m of 2.2 m and a weight of
  // 2 it is 1.
  return distance < radius ? Normalize(away) * (tuning_->separationWeight * (1 - distance / radius)) : Zero;
}

Vec3 BicycleRideA::RoundOthers() {
  Vec3 steer{};
  float brake = 1;
  for (const Ref<BicycleRide>& other : Others()) {
    if (!other) continue;
    const Vec3 there = other->Owner().Position();
    if (other->CurrentMode() == Mode::Broken) steer += KeepApart(there, tuning_->wreckAvoidRadius);
    // A rider on the ground is an obstacle of his own, wherever his bicycle has got to.
    if (const auto fallen = other->FallenRider()) steer += KeepApart(*fallen, tuning_->wreckAvoidRadius);
    if (!other->IsRidden()) continue;
    steer += KeepApart(there, tuning_->separationRadius);
    // Both place and velocity are relative to this bicycle, as if it stood still and only the
    // other moved.
    const auto [offset, seconds] = BicycleWanderMath::ClosestApproach(
        there - Place(), other->Heading() * other->Speed() - Heading() * speed_, tuning_->avoidHorizonSeconds);
    if (Length(offset) >= tuning_->avoidRadius) continue;
    // Near and soon both have to hold: passing at 1 m of 2 m, in 0.75 s of 1.5 s, gives 0.5 × 0.5
    // = 0.25.
    const float threat = (1 - Length(offset) / tuning_->avoidRadius) * (1 - seconds / tuning_->avoidHorizonSeconds);
    // On a dead straight collision course the offset has no direction; then each goes to its own
    // right, and they pass.
    steer += DirectionOr(-offset, Cross(Up, Heading())) * (threat * tuning_->avoidWeight);
    // At 0 seconds they are closest now and already parting, so braking would only keep them
    // together. The strongest threat alone decides, since brakes don't add up.
    if (seconds > 0) brake = std::min(brake, Lerp(1.0f, tuning_->avoidMinSpeedScale, threat));
  }
  if (brake < 1) speed_ = MoveTowards(speed_, speed_ * brake, tuning_->avoidBrakeDeceleration * Time::Step());
  return steer;
}

// Speed over turning rate: 3.8 m/s at 140 degrees per second needs about 1.6 m. The lower bound
// keeps a rate of 0 from dividing by zero.
float BicycleRideA::TurningRadius() const { return speed_ / std::max(tuning_->yawRateMaxDeg * DegToRad, 0.1f); }

// From where it would be after a turn, and twice as firmly from where it is.
Vec3 BicycleRideA::BackIntoPicture(const GroundFrame& frame, Vec3 steer) const {
  const float reach = TurningRadius() + speed_ * tuning_->containLookAheadSeconds;
  const Vec3 soon = Place() + DirectionOr(Flat(steer), Heading()) * reach;
  return (tuning_->WayBack(frame, soon) + tuning_->WayBack(frame, Place()) * 2.0f) * tuning_->containWeight;
}

// Who turns round needs room to one side, and takes that on which there is more.
Vec3 BicycleRideA::SwingInwards(const GroundFrame& frame, Vec3 steer) const {
  if (Dot(steer, Heading()) >= 0) return steer;
  const Vec3 right = Cross(Up, Heading());
  const auto outside = [&](float side) {
    // Half a turn ends two radii to the side, so that is where room is looked for. The longer the
    // way back from there, the less room there is.
    return Length(tuning_->WayBack(frame, Place() + right * (side * 2 * TurningRadius())));
  };
  // Positive when the left lies farther outside, and then it turns right. Where both are equal,
  // the side of the wish decides.
  const float more = outside(-1) - outside(1);
  return right * Sign(more != 0 ? more : Dot(steer, right));
}

// ---- Without its rider -------------------------------------------------------------------------

void BicycleRideA::OnRiderBound() {
  if (!IsRidden()) return;
  fallSide_ = FallSide();
  // The real speed, not the intended one: something may have held it up.
  speed_ = Length(Flat(Body().Velocity()));
  LetFall(tuning_->coastCenterOfMass, tuning_->coastAngularDamping);
  // Pushes it over to the chosen side, with the same sign as in ApplyPose. As a change of velocity
  // it works alike for any mass.
  Body().AddTorque(Heading() * (-fallSide_ * tuning_->tipKickDegPerSec * DegToRad), Push::VelocityChange);
  Enter(Mode::Coast);
}

void BicycleRideA::LetFall(Vec3 centerOfMass, float angularDamping) {
  Body().SetLockRotation(false);
  Body().SetCenterOfMass(centerOfMass);
  Body().SetAngularDamping(angularDamping);
}

void BicycleRideA::Coast() {
  const float tilt = Angle(Owner().Up(), Up);
  if (tilt < tuning_->coastReleaseTiltDeg) {
    // While it is still fairly upright it rolls on and slows down; once tilted further it is no
    // longer driven, and friction and gravity have it.
    speed_ = std::max(speed_ - tuning_->coastDeceleration * Time::Step(), 0.0f);
    const Vec3 way = DirectionOr(Flat(Owner().Forward()), Heading());
    Body().SetVelocity(way * speed_ + Up * Body().Velocity().y);
  }
  const Vec3 spin = Body().AngularVelocity();
  // Only the turning about the vertical is set anew in each step; the tipping itself remains that
  // of physics.
  Body().SetAngularVelocity({spin.x, fallSide_ * tuning_->coastSteerYawDegPerSec * DegToRad, spin.z});
  // It may come to lean against something and never reach the tilt, so time breaks it as well.
  const bool isLate = ModeSeconds() >= tuning_->coastTimeoutSeconds;
  if (tilt < tuning_->tipBreakDeg && !isLate) return;
  if (tilt < tuning_->tipBreakDeg)
    Log::Info(fmt::format("[BicycleRideA] {}: 倒れ切らないまま {:.1f}s 経過。保険で崩壊させる（傾き {:.0f}°）",
                          Owner().Name(), tuning_->coastTimeoutSeconds, tilt));
  Break(Body().WorldCenterOfMass(), tuning_->tipBreakForceScale);
}

// ---- Hit by a bola -----------------------------------------------------------------------------

void BicycleRideA::Fly(Vec3 direction, Vec3 hitPoint) {
  LetFall(tuning_->flightCenterOfMass, tuning_->flightAngularDamping);
  const Vec3 velocity = direction * tuning_->hitHorizontalSpeed + Up * tuning_->hitUpSpeed;
  // Multiplied by the mass, so that light and heavy ones fly equally fast. Applied where it was
  // hit, it also adds a spin when that is off the centre.
  Body().AddForceAt(velocity * Body().Mass(), hitPoint, Push::Impulse);
  // This axis makes it tumble forward in the direction of flight.
  Body().AddTorque(Cross(Up, direction) * (tuning_->hitTumbleDegPerSec * DegToRad), Push::VelocityChange);
}

void BicycleRideA::TellHardHit(const Contact& contact, float speed) {
  constexpr float hard = 2.5f;  // m/s
  constexpr int enough = 3;
  if (speed < hard || hardHitsTold_ >= enough) return;
  ++hardHitsTold_;
  Log::Info(fmt::format("[BicycleRideA] {} 強い衝突: {} {:.1f}m/s（様子={}）", Owner().Name(),
                        contact.other ? contact.other->Owner().Name() : "?", speed, ToText(CurrentMode())),
            this);
}

void BicycleRideA::OnContactBegin(const Contact& contact) {
  // Contacts may arrive before AddTo has set the tuning.
  if (!tuning_) return;
  const float speed = Length(contact.relativeVelocity);
  TellHardHit(contact, speed);
  if (CurrentMode() == Mode::Broken) return;
  const Vec3 place = contact.points.empty() ? Place() : contact.points.front().position;
  if (auto* other = contact.otherBody ? contact.otherBody->Owner().Get<BicycleRideA>() : nullptr) {
    // Two ridden ones never break each other, however fast; at least one has to be without its
    // rider. A contact between bicycles doesn't count as a landing either, hence the return.
    if ((IsRidden() && other->IsRidden()) || speed < tuning_->bikeCrashRelativeSpeed) return;
    Log::Info(fmt::format("[BicycleRideA] {} と {} が衝突（相対速度 {:.2f}m/s）。両方崩壊", Owner().Name(),
                          other->Owner().Name(), speed),
              this);
    Break(place);
    other->Break(place);
    return;
  }
  // Surfaces inclined by less than 60 degrees count as ground, walls don't.
  const bool isGround = !contact.points.empty() && contact.points.front().normal.y > 0.5f;
  // In the first moments the wheels may still touch the ground from which it takes off, which
  // would pass for a landing.
  const bool hasTakenOff = CurrentMode() == Mode::Flying && ModeSeconds() >= tuning_->flightLandGraceSeconds;
  if (hasTakenOff && isGround && speed >= 1) Break(place);
}

}  // namespace Doduva
