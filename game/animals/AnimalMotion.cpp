/*
 * Moves an animal's body by setting its level velocity and its rotation, a little in each physics
 * step. RunRound picks a point ahead on the circle, RunTo turns it into a wanted velocity, and
 * Steer approaches that and faces the way. Struggle and Fall compute the whole pose from a
 * rotation stored at their beginning, so BeginFall must come before Fall. In a physical fall Fall
 * does nothing, and Brake has to be called on, since it watches the rolling.
 */
#include "game/animals/AnimalMotion.h"

#include "engine/core/Time.h"
#include "game/things/creatures/BindableCurveRegion.h"

namespace Doduva {

namespace {
void Face(Rigidbody& body, Vec3 direction, float degreesPerSecond) {
  // Below 0.1 the direction says too little, so a body that hardly moves keeps its heading.
  if (LengthSquared(Flat(direction)) < 0.01f) return;
  body.TurnTo(RotateTowards(body.Rotation(), LookRotation(Flat(direction)), degreesPerSecond * Time::Step()));
}
}  // namespace

// ---- Running ---------------------------------------------------------------------------------------------

void AnimalMotion::RunRound(float speed, float steerSpeed, float acceleration) {
  if (!body_) return;
  const Vec3 center = settings_.CircleCenter();
  // Radians: the arc covered in that time over the radius, so 0.35 s at 6 m/s on 2.4 m is 0.875.
  const float ahead = settings_.lookAheadTime * steerSpeed / std::max(settings_.circleRadius, 0.1f);
  const float angle = AngleRound(center, body_->Position()) + (settings_.clockwise ? -ahead : ahead);
  RunTo(center + Vec3(std::cos(angle), 0, std::sin(angle)) * settings_.circleRadius, speed, acceleration);
}

void AnimalMotion::RunTo(Vec3 point, float speed, float acceleration) {
  if (!body_) return;
  const Vec3 way = Flat(point - body_->Position());
  const Vec3 wanted = LengthSquared(way) > 1e-6f ? Normalize(way) * speed : Zero;
  Steer(*body_, wanted, acceleration, settings_.turnDegreesPerSecond);
}

void AnimalMotion::Steer(Rigidbody& body, Vec3 velocity, float acceleration, float turnDegreesPerSecond) {
  const Vec3 present = body.Velocity();
  // Changes of direction use up the acceleration too. The wanted velocity must be level, as any
  // height in it would be added to the present fall below.
  const Vec3 level = MoveTowards(Flat(present), velocity, acceleration * Time::Step());
  body.SetVelocity(level + Up * present.y);
  Face(body, level, turnDegreesPerSecond);
}

void AnimalMotion::Brake(float deceleration) {
  if (!body_) return;
  if (isRolling_) return Roll();  // braked it would stay on its legs
  const Vec3 present = body_->Velocity();
  body_->SetVelocity(MoveTowards(Flat(present), Zero, deceleration * Time::Step()) + Up * present.y);
}

void AnimalMotion::TurnTo(Vec3 direction) {
  if (body_) Face(*body_, direction, settings_.turnDegreesPerSecond);
}

float AnimalMotion::Speed() const { return body_ ? Length(Flat(body_->Velocity())) : 0; }

// ---- Struggling ------------------------------------------------------------------------------------------

void AnimalMotion::Struggle() {
  constexpr float atRest = 0.3f;  // m/s
  // Speed only matters for the beginning; once it struggles, a push doesn't interrupt it.
  if (!body_ || (!struggleFrom_ && Speed() >= atRest)) return;
  if (!struggleFrom_) struggleFrom_ = body_->Rotation();
  struggled_ += Time::Step();
  const float yaw = settings_.struggleYawDeg * std::sin(struggled_ * settings_.struggleYawHz * 2 * Pi);
  // Turned from the stored rotation, not the present one, or the swings would add up.
  body_->TurnTo(*struggleFrom_ * AngleAxis(yaw, Up));
}

void AnimalMotion::EndStruggle() {
  struggleFrom_.reset();
  struggled_ = 0;
}

// ---- Falling ---------------------------------------------------------------------------------------------

void AnimalMotion::BeginFall(const Bola::BindableCurveRegion& legs) {
  if (!body_) return;
  const Vec3 forward = body_->Rotation() * Forward;
  // Its heading without any tilt; one that points straight up or down has none, so its rotation is
  // taken as it is.
  fallFrom_ = LengthSquared(Flat(forward)) > 1e-6f ? LookRotation(Flat(forward)) : body_->Rotation();
  fallSide_ = Dot(legs.BoundSpinWorld(), forward) >= 0 ? 1.0f : -1.0f;
  if (!settings_.physicalFall) return;
  constexpr float damping = 2.5f;  // 1/s
  constexpr float topHeavy = 2;    // of its middle's height: a round trunk would only sway
  isRolling_ = true;
  body_->SetLockRotation(false);
  body_->SetCenterOfMass(body_->CenterOfMass() * topHeavy);
  body_->SetAngularDamping(damping);
  body_->SetAngularVelocity((fallFrom_ * Forward * (fallSide_ * settings_.physFallRollDegPerSec) +
                             fallFrom_ * Right * settings_.physFallPitchDegPerSec) *
                            DegToRad);
}

// By itself, until it lies on its side.
void AnimalMotion::Roll() {
  // Past the angle the rotation is locked again, so it stays lying, and the next Brake slows it as
  // usual.
  isRolling_ = Angle(body_->Rotation() * Up, Up) <= settings_.physFallStopAngle;
  body_->SetLockRotation(!isRolling_);
}

void AnimalMotion::Fall(float seconds) {
  if (!body_ || settings_.physicalFall) return;
  // With the defaults the pitch is complete at 0.25 s, while the roll begins at 0.15 s and is
  // complete at 0.65 s.
  const float pitch = SmoothStep01(seconds / std::max(settings_.fallPitchTime, 0.01f));
  const float roll = SmoothStep01((seconds - settings_.fallRollDelay) / std::max(settings_.fallRollTime, 0.01f));
  // The right-hand turn comes first: it pitches, then rolls about the level heading it had at the
  // beginning.
  body_->TurnTo(AngleAxis(roll * fallSide_ * settings_.fallRollDeg, fallFrom_ * Forward) *
                AngleAxis(pitch * settings_.fallPitchDeg, fallFrom_ * Right) * fallFrom_);
}

}  // namespace Doduva
