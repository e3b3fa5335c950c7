/*
 * Moves a bicycle by plan instead of by free physics: along a curve while it is ridden, then
 * through a wobble and a topple once its rider is lost, or through a thrown arc after a hit. Step
 * picks the motion by mode. Riding, wobbling and toppling share FollowPath, which carries speed_
 * and segmentS_ on from one mode to the next, while a flight leaves the path alone. The body is
 * made kinematic before a topple or a flight, and every step ends with a look for bicycles that
 * have come too close.
 */
#include "game/animals/bicycles/BicycleRideB.h"

#include "engine/core/EnumNames.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "game/animals/bicycles/BicycleChoreoMath.h"
#include "game/animals/bicycles/BicycleShatter.h"
#include "game/animals/bicycles/BicycleWanderMath.h"

namespace Doduva {

COMPONENT(BicycleRideB);
ASSET(BicycleRideBTuning);

namespace {
constexpr Vec3 Middle{0, 0.5f, 0};  // of a bicycle
}

BicycleRideB& BicycleRideB::AddTo(BicycleRunner& runner) {
  auto& ride = runner.Owner().GetOrAdd<BicycleRideB>();
  ride.tuning_ = LoadTuning<BicycleRideBTuning>(TuningResourcePath);
  ride.Take(runner, *ride.tuning_);
  ride.breakSpeedAlone_ = 0;  // it breaks where its fall or flight ends, whatever it meets on the way
  return ride;
}

void BicycleRideB::Step() {
  const GroundFrame frame = GroundFrame::Current();
  switch (CurrentMode()) {
    case Mode::Ride:
      Ride(frame);
      break;
    case Mode::Wobble:
      Wobble(frame);
      break;
    case Mode::Topple:
      Topple(frame);
      break;
    default:
      FlyOn();
  }
  CrashIntoOthers();
}

// ---- Ridden ------------------------------------------------------------------------------------

void BicycleRideB::Ride(const GroundFrame& frame) {
  if (Ahead().empty()) StartPath(frame);
  const float share = RoundOthers();
  // The cap is worked out from the metres left on this segment, so the slowing down belongs to the
  // turn at its end.
  const float brake = BicycleChoreoMath::BrakeCap(endSpeed_, tuning_->deceleration, segment_.Length() - segmentS_);
  FollowPath(frame, share * std::min(cruise_, brake));
  ApplyPose();
}

// The steps aside add up over all the others, but the share of speed is the smallest that one of
// them asks for, so two riders ahead don't brake twice. A fallen rider only pushes the way aside
// and never brakes.
float BicycleRideB::RoundOthers() {
  Vec3 aside{};
  float share = 1;
  const Vec3 me = Place(), heading = Heading();
  const auto avoid = [&](Vec3 mine, Vec3 theirs) {
    return BicycleChoreoMath::AvoidOffset(mine, heading, theirs, tuning_->avoidRadius, tuning_->avoidMaxOffset);
  };
  for (const Ref<BicycleRide>& other : Others()) {
    if (const auto fallen = other ? other->FallenRider() : std::nullopt) aside += avoid(me, *fallen);
    if (!other || !other->IsRidden()) continue;
    const Vec3 there = other->Owner().Position(), otherWay = other->Heading() * other->Speed();
    const float seconds =
        BicycleWanderMath::ClosestApproach(there - me, otherWay - heading * speed_, tuning_->avoidLookaheadSeconds)
            .seconds;
    // Judged both where the two are now and where they will be closest within the lookahead. The
    // larger offset wins, so a crossing rider is dodged before he is near.
    const Vec3 now = avoid(me, there), later = avoid(me + heading * (speed_ * seconds), there + otherWay * seconds);
    aside += LengthSquared(later) > LengthSquared(now) ? later : now;
    share = std::min(share, BicycleChoreoMath::AvoidBrakeScale(me, heading, there, tuning_->avoidRadius,
                                                               tuning_->avoidBrakeConeDeg));
  }
  const Vec3 before = avoidOffset_;
  // The offset creeps towards its goal: at 2.4 m/s and a step of 0.02 s it changes by 0.048 m at
  // most. The velocity below is taken from the change really made, so it falls to zero once the
  // offset rests.
  avoidOffset_ =
      MoveTowards(avoidOffset_, ClampLength(aside, tuning_->avoidMaxOffset), tuning_->avoidOffsetSpeed * Time::Step());
  avoidOffsetVelocity_ = (avoidOffset_ - before) / Time::Step();
  return share;
}

void BicycleRideB::FollowPath(const GroundFrame& frame, float targetSpeed) {
  constexpr float ahead = 0.25f;  // m along the way to where it faces
  constexpr float turnDegPerSec = 360;
  // Braking may reach 1.5 times the planned deceleration, 4.5 instead of 3 m/s², which leaves room
  // to keep under the cap that Ride reckons with the plain value.
  speed_ = MoveTowards(speed_, targetSpeed,
                       (targetSpeed < speed_ ? tuning_->deceleration * 1.5f : tuning_->acceleration) * Time::Step());
  segmentS_ += speed_ * Time::Step();
  if (segmentS_ >= segment_.Length()) AdvanceSegment(frame);

  Vec3 place = segment_.PointAt(segmentS_);
  Vec3 direction = DirectionOr(Flat(segment_.PointAt(segmentS_ + ahead) - place), Heading());
  if (avoidOffset_ != Zero || avoidOffsetVelocity_ != Zero) {
    // The step aside could lead out of the allowed ground, so the place is pulled back in.
    place = tuning_->Nearest(frame, place + avoidOffset_);
    // Faces where it really goes: at 3 m/s ahead and 2.4 m/s aside that is about 39° off the way.
    // The floor of 0.5 keeps a nearly standing bicycle from turning fully sideways.
    direction = direction * std::max(speed_, 0.5f) + avoidOffsetVelocity_;
  }
  TurnToward(direction, turnDegPerSec);
  MoveTo(place);
}

void BicycleRideB::MoveTo(Vec3 place) {
  if (Body().IsKinematic()) return Body().MoveTo({place.x, Place().y, place.z});
  // The speed that would close the gap in one step, capped at 5.5 m/s when riding at 3, so a
  // bicycle that was pushed off its way is drawn back and doesn't jump. Its vertical speed is
  // kept, so it still falls.
  const Vec3 velocity = ClampLength(Flat(place - Place()) / Time::Step(), 1 + speed_ * 1.5f);
  Body().SetVelocity(velocity + Up * Body().Velocity().y);
}

// ---- Without its rider -------------------------------------------------------------------------

void BicycleRideB::OnRiderBound() {
  // One that is already falling, flying or broken keeps its mode.
  if (!IsRidden()) return;
  fallSpeed_ = speed_;
  fallSide_ = FallSide();
  Enter(Mode::Wobble);
}

void BicycleRideB::Wobble(const GroundFrame& frame) {
  const float elapsed = ModeSeconds();
  // With the default tuning a bicycle at 3 m/s slows to 1.65 m/s within 0.6 s.
  FollowPath(frame, Lerp(fallSpeed_, fallSpeed_ * tuning_->wobbleSpeedScale, elapsed / tuning_->wobbleSeconds));
  leanDeg_ = MoveTowards(leanDeg_, 0, tuning_->leanRateDegPerSec * Time::Step());
  const float roll =
      fallSide_ * BicycleChoreoMath::WobbleRollDeg(elapsed, tuning_->wobbleSeconds, tuning_->wobbleAmpStartDeg,
                                                   tuning_->wobbleAmpEndDeg, tuning_->wobbleHz);
  ApplyPose(roll);
  if (elapsed < tuning_->wobbleSeconds) return;
  // The topple starts from the very roll shown last and from the speed really reached, so neither
  // jumps when the mode changes.
  toppleStartDeg_ = leanDeg_ + roll;
  fallSpeed_ = speed_;
  Body().SetKinematic(true);
  Enter(Mode::Topple);
}

void BicycleRideB::Topple(const GroundFrame& frame) {
  const float elapsed = ModeSeconds();
  FollowPath(frame, Lerp(fallSpeed_, 0.0f, elapsed / tuning_->toppleSeconds));
  // The lean is already contained in toppleStartDeg_.
  leanDeg_ = 0;
  ApplyPose(BicycleChoreoMath::ToppleRollDeg(elapsed, tuning_->toppleSeconds, toppleStartDeg_,
                                             fallSide_ * tuning_->toppleEndDeg));
  if (elapsed >= tuning_->toppleSeconds)
    Break(Place() + Cross(Up, Heading()) * (fallSide_ * 0.3f), tuning_->toppleBreakForceScale);
}

// ---- Hit by a bola -----------------------------------------------------------------------------

void BicycleRideB::Fly(Vec3 direction, Vec3) {
  const float gravity = Length(Physics::Gravity());
  // The time to rise and come back to the starting height: 2 * 4.4 / 9.81 is about 0.9 s. Without
  // gravity it is 0.1 s, which also keeps FlyOn from dividing by zero.
  flightSeconds_ = gravity > 0 ? std::max(2 * tuning_->hitUpSpeed / gravity, 0.1f) : 0.1f;
  flightStart_ = {Owner().PointToWorld(Middle), Body().Rotation()};
  flightVelocity_ =
      direction * (tuning_->hitHorizontalSpeed * LandingScale(direction, flightSeconds_)) + Up * tuning_->hitUpSpeed;
  Body().SetKinematic(true);
}

// The largest with which it comes down in the picture.
float BicycleRideB::LandingScale(Vec3 direction, float seconds) const {
  const GroundFrame frame = GroundFrame::Current();
  // A copy, so that widening it doesn't touch the shared tuning. The scale is tried from 1
  // downwards in tenths, and the minimum is taken unchecked when nothing larger lands inside.
  GroundArea landing = *tuning_;
  landing.depthMin -= 0.5f;
  landing.depthMax += 1;
  landing.safeFraction = tuning_->hitLandSafeFraction;
  for (float scale = 1; scale > tuning_->hitMinHorizontalScale; scale -= 0.1f)
    if (landing.Contains(frame, Place() + direction * (scale * tuning_->hitHorizontalSpeed * seconds))) return scale;
  return tuning_->hitMinHorizontalScale;
}

void BicycleRideB::FlyOn() {
  // Held at the end of the flight, so the last pose and the place of breaking are the landing
  // point even if the step runs past it.
  const float elapsed = std::min(ModeSeconds(), flightSeconds_);
  const Vec3 place = flightStart_.position + flightVelocity_ * elapsed + Physics::Gravity() * (elapsed * elapsed / 2);
  const float turned = tuning_->hitSpinTurns * 360 * elapsed / flightSeconds_;
  // The axis lies level and across the flight, so it tumbles along its way, 450° in all with 1.25
  // turns.
  const Quat rotation = AngleAxis(turned, Cross(Up, flightVelocity_)) * flightStart_.rotation;
  // The arc is that of the middle, so the origin is found by taking off the turned offset.
  Body().MoveTo(place - rotation * Middle, rotation);
  if (ModeSeconds() >= flightSeconds_) Break(place);
}

void BicycleRideB::CrashIntoOthers() {
  // By default a ridden bicycle starts no crash itself, yet a falling or flying one still takes a
  // ridden one with it.
  if (!Shatter() || Shatter()->IsBroken() || (IsRidden() && !tuning_->crashWhileRiding)) return;
  const Vec3 here = Owner().PointToWorld(Middle);
  for (const Ref<BicycleRide>& other : Others()) {
    if (!other || other->CurrentMode() == Mode::Broken) continue;
    const Vec3 there = other->Owner().PointToWorld(Middle);
    const float apart = FlatDistance(there, here);
    if (apart >= tuning_->crashDistance || std::abs(there.y - here.y) >= tuning_->crashHeightBand) continue;
    Log::Info(fmt::format("[BicycleRideB] {}（{}）と {}（{}）が近づきすぎ（{:.2f}m）。両方崩壊", Owner().Name(),
                          ToText(CurrentMode()), other->Owner().Name(), ToText(other->CurrentMode()), apart),
              this);
    Break((here + there) * 0.5f);
    static_cast<BicycleRideB&>(*other).Break((here + there) * 0.5f);
    // This one is broken now, so no further pair may be tried.
    return;
  }
}

}  // namespace Doduva
