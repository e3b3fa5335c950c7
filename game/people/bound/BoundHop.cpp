#include "game/people/bound/BoundHop.h"

#include "engine/base/Random.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "game/people/bound/LevelBindPopBoost.h"

namespace Doduva::Bola {

namespace {
void AddSpin(Rigidbody* body, Vec3 radPerSec) {
  if (body) body->AddTorque(radPerSec, Push::VelocityChange);
}
Vec3 RandomSpin(float degPerSec) { return degPerSec > 0 ? Random::OnUnitSphere() * (degPerSec * DegToRad) : Zero; }
}  // namespace

// ---- Hops. People in a bundle hop with the bundle ----------------------------------------------

void BoundHop::Leap(float upSpeed, float horizSpeed, Vec3 lean) {
  const Vec2 drift = Random::InUnitCircle() * horizSpeed;
  controller_->Nudge(std::sqrt(BindScale()) * (Vec3(drift.x, upSpeed, drift.y) + lean));
}

float BoundHop::Start(Vec3 impactVelocity) {
  const bool leans = settings_.bindPopLeanTarget != nullptr;
  const float upSpeed = leans ? settings_.bindPopUpSpeed : Random::Jittered(settings_.bindPopUpSpeed, 0.2f);
  const float hold = SupportHold(settings_.bindPopSupportHoldSeconds, std::sqrt(BindScale()) * upSpeed);
  Rigidbody* hips = Hips();
  const Vec3 run = hips ? Flat(hips->Velocity()) : Zero;
  Vec3 lean = leans && hips
                  ? LevelBindPopBoost::LeanDirection(hips->Position(), settings_.bindPopLeanTarget->Position())
                  : Zero;
  Leap(upSpeed, settings_.bindPopHorizSpeed, lean * settings_.bindPopLeanSpeed);
  float leanSpinDeg = settings_.bindPopLeanSpinDeg;
  const bool byRope = lean == Zero && hold > 0 && settings_.bindPopFallDeg > 0;
  if (byRope) {
    lean = RopeDirection(impactVelocity);
    leanSpinDeg = settings_.bindPopFallDeg / hold;
  }
  AddSpin(hips, LevelBindPopBoost::WithoutLeanAxis(RandomSpin(settings_.bindPopTumbleDeg), lean));
  if (lean != Zero) {
    const Vec3 turning = AverageAngularVelocity();
    Vec3 spin = LevelBindPopBoost::LeanSpinCorrection(lean, leanSpinDeg, turning), push{};
    if (byRope) {  // its run ends here; it lands nearer to the middle of the picture, and shows its face
      push = WayToMiddle() * (0.4f / hold) - run;
      const float askew = Random::Range(-35.0f, 35.0f) * DegToRad;  // no two lie alike
      spin.y = (TurnToThrower(impactVelocity) + askew) / hold - turning.y;
    }
    AddMotion(push, spin, CenterOfMass());
  }
  return hold;
}

Vec3 BoundHop::WayToMiddle(Vec3 from) {
  const Camera* camera = Camera::Main();
  if (!camera) return Zero;
  const Vec3 right = camera->Owner().Right();
  return right * Dot(right, camera->Owner().Position() - from);
}

// Radians about the vertical.
float BoundHop::TurnToThrower(Vec3 impactVelocity) const {
  const Vec3 face = Flat(controller_->CharacterForward()), thrower = -FlightDirection(impactVelocity);
  return std::atan2(Dot(Up, Cross(face, thrower)), Dot(face, thrower));
}

// With the throw, so that who faces the thrower comes to lie on its back; and half as much to the side to which the
// stroke was drawn, but never out of the picture.
Vec3 BoundHop::RopeDirection(Vec3 impactVelocity) const {
  constexpr float middle = 0.4f;  // m: here either side will do
  const Vec3 flight = FlightDirection(impactVelocity);
  Vec3 side = Flat(Cross(Normalize(ropeSpin), flight));
  if (const Vec3 inward = WayToMiddle(); Length(inward) > middle && Dot(side, inward) < 0) side = -side;
  return Normalize(flight + 0.5f * side);
}

// Support that came back in the air would pull the body down again.
float BoundHop::SupportHold(float holdSeconds, float upSpeedScaled) {
  if (holdSeconds <= 0) return 0;
  const float gravity = std::max(std::abs(Physics::Gravity().y), 0.01f);
  return std::max(2 * std::max(upSpeedScaled, 0.0f) / gravity + 0.15f, holdSeconds);
}

void BoundHop::Again() {
  Leap(settings_.finisherPopUpSpeed, settings_.finisherPopHorizSpeed, Zero);
  AddSpin(Hips(), RandomSpin(settings_.finisherPopTumbleDeg));
}

// ---- Thrown ------------------------------------------------------------------------------------

Vec3 BoundHop::FlightDirection(Vec3 velocity) const {
  const Vec3 way = Flat(velocity);
  return LengthSquared(way) > 1e-6f ? Normalize(way) : Owner().Forward();
}

Vec3 BoundHop::FlightVelocity(Vec3 impactVelocity) const {
  Vec3 way = FlightDirection(impactVelocity);
  if (settings_.blowAwayDirRandomDeg > 0)
    way = AngleAxis(Random::Range(-settings_.blowAwayDirRandomDeg, settings_.blowAwayDirRandomDeg), Up) * way;
  return std::sqrt(BindScale()) * (way * settings_.blowAwaySpeed + Up * settings_.blowAwayUpSpeed);
}

// About the axis on which the rope wound.
void BoundHop::Tumble(Vec3 velocity) const {
  if ((settings_.blowAwayTumbleSpeed <= 0 && settings_.blowAwayTumbleRandomDeg <= 0) || !HasParts()) return;
  const Vec3 axis = LengthSquared(ropeSpin) > 1e-6f ? Normalize(ropeSpin) : Cross(Up, FlightDirection(velocity));
  AddSpin(Hips(), axis * (settings_.blowAwayTumbleSpeed * DegToRad) + RandomSpin(settings_.blowAwayTumbleRandomDeg));
}

}  // namespace Doduva::Bola
