// The short motion that shows a bind: a hop with a twist, a flight with the bola, or a last hop when it is wrapped
// again.
#include "engine/base/Random.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "game/people/bound/LevelBindPopBoost.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva::Bola {

using ActiveRagdoll::RagdollGroup;

namespace {
void AddSpin(Rigidbody* body, Vec3 radPerSec) {
  if (body) body->AddTorque(radPerSec, Push::VelocityChange);
}
Vec3 RandomSpin(float degPerSec) { return degPerSec > 0 ? Random::OnUnitSphere() * (degPerSec * DegToRad) : Zero; }
}  // namespace

// ---- Hops. People in a bundle hop with the bundle ----------------------------------------------

void RagdollBindable::Hop(float upSpeed, float horizSpeed, Vec3 lean) {
  const Vec2 drift = Random::InUnitCircle() * horizSpeed;
  controller->Nudge(BindSpeedScale() * (Vec3(drift.x, upSpeed, drift.y) + lean));
}

void RagdollBindable::BindPop(Vec3 impactVelocity) {
  if (!HasParts() || inCluster_) return;
  const bool leans = bindPopLeanTarget != nullptr;
  const float upSpeed = leans ? bindPopUpSpeed : Random::Jittered(bindPopUpSpeed, 0.2f);
  const float hold = ComputeBindPopSupportHold(bindPopSupportHoldSeconds, BindSpeedScale() * upSpeed);
  Rigidbody* hips = ClusterAnchorBody();
  const Vec3 run = hips ? Flat(hips->Velocity()) : Zero;
  Vec3 lean = leans && hips ? LevelBindPopBoost::LeanDirection(hips->Position(), bindPopLeanTarget->Position()) : Zero;
  Hop(upSpeed, bindPopHorizSpeed, lean * bindPopLeanSpeed);
  float leanSpinDeg = bindPopLeanSpinDeg;
  const bool byRope = lean == Zero && hold > 0 && bindPopFallDeg > 0;
  if (byRope) {
    lean = RopeDirection(impactVelocity);
    leanSpinDeg = bindPopFallDeg / hold;
  }
  AddSpin(hips, LevelBindPopBoost::WithoutLeanAxis(RandomSpin(bindPopTumbleDeg), lean));
  if (lean != Zero) {
    const Vec3 turning = AverageAngularVelocity();
    Vec3 spin = LevelBindPopBoost::LeanSpinCorrection(lean, leanSpinDeg, turning), push{};
    if (byRope) {  // its run ends here; it lands nearer to the middle of the picture, and shows its face
      push = WayToMiddle() * (0.4f / hold) - run;
      const float askew = Random::Range(-35.0f, 35.0f) * DegToRad;  // no two lie alike
      spin.y = (TurnToThrower(impactVelocity) + askew) / hold - turning.y;
    }
    ApplyClusterRigidField(push, spin, ClusterCenterOfMass());
  }

  if (hold <= 0) return;
  bindPopSupportHoldTimer_ = hold;
  bindPopSupportHeld_ = true;
  DropSupport();
}

// Level, from the person to the line on which the camera looks, m.
Vec3 RagdollBindable::WayToMiddle() const {
  const Camera* camera = Camera::Main();
  if (!camera) return Zero;
  const Vec3 right = camera->Owner().Right();
  return right * Dot(right, camera->Owner().Position() - controller->CharacterFrame().position);
}

// Radians about the vertical.
float RagdollBindable::TurnToThrower(Vec3 impactVelocity) const {
  const Vec3 face = Flat(controller->CharacterForward()), thrower = -FlightDirection(impactVelocity);
  return std::atan2(Dot(Up, Cross(face, thrower)), Dot(face, thrower));
}

// With the throw, so that who faces the thrower comes to lie on its back; and half as much to the side to which the
// stroke was drawn, but never out of the picture.
Vec3 RagdollBindable::RopeDirection(Vec3 impactVelocity) const {
  constexpr float middle = 0.4f;  // m: here either side will do
  const Vec3 flight = FlightDirection(impactVelocity);
  Vec3 side = Flat(Cross(Normalize(blowAwaySpinWorld_), flight));
  if (const Vec3 inward = WayToMiddle(); Length(inward) > middle && Dot(side, inward) < 0) side = -side;
  return Normalize(flight + 0.5f * side);
}

// Support that came back in the air would pull the body down again.
float RagdollBindable::ComputeBindPopSupportHold(float holdSeconds, float upSpeedScaled) {
  if (holdSeconds <= 0) return 0;
  const float gravity = std::max(std::abs(Physics::Gravity().y), 0.01f);
  return std::max(2 * std::max(upSpeedScaled, 0.0f) / gravity + 0.15f, holdSeconds);
}

void RagdollBindable::FinisherPop() {
  if (!HasParts() || inCluster_) return;
  Hop(finisherPopUpSpeed, finisherPopHorizSpeed, Zero);
  AddSpin(ClusterAnchorBody(), RandomSpin(finisherPopTumbleDeg));
}

// ---- Thrown ------------------------------------------------------------------------------------

Vec3 RagdollBindable::FlightDirection(Vec3 velocity) const {
  const Vec3 way = Flat(velocity);
  return LengthSquared(way) > 1e-6f ? Normalize(way) : Owner().Forward();
}

void RagdollBindable::BlowAway(Vec3 impactVelocity) {
  if (!controller || (blowAwaySpeed <= 0 && blowAwayUpSpeed <= 0)) return;
  Vec3 way = FlightDirection(impactVelocity);
  if (blowAwayDirRandomDeg > 0) way = AngleAxis(Random::Range(-blowAwayDirRandomDeg, blowAwayDirRandomDeg), Up) * way;
  const Vec3 velocity = BindSpeedScale() * (way * blowAwaySpeed + Up * blowAwayUpSpeed);
  if (blowAwayDelay > 0)
    Start(LaunchAfter(blowAwayDelay, velocity));
  else
    DoLaunch(velocity);
}

Routine RagdollBindable::LaunchAfter(float delay, Vec3 velocity) {
  co_await Seconds(delay);
  if (controller) DoLaunch(velocity);
}

void RagdollBindable::DoLaunch(Vec3 velocity) {
  blowAwayLaunched_ = true;
  controller->LaunchBody(velocity);
  controller->SetGroupWeight(RagdollGroup::Hips, 0);
  ApplyTumble(velocity);
}

// Like a log, about the axis on which the rope wound.
void RagdollBindable::ApplyTumble(Vec3 velocity) {
  if ((blowAwayTumbleSpeed <= 0 && blowAwayTumbleRandomDeg <= 0) || !HasParts()) return;
  const Vec3 axis =
      LengthSquared(blowAwaySpinWorld_) > 1e-6f ? Normalize(blowAwaySpinWorld_) : Cross(Up, FlightDirection(velocity));
  AddSpin(ClusterAnchorBody(), axis * (blowAwayTumbleSpeed * DegToRad) + RandomSpin(blowAwayTumbleRandomDeg));
}

void RagdollBindable::ReleaseBindAndLaunch(Vec3 velocity) {
  if (bindReleased_) return;
  partialBindActive_ = false;
  blowAwayLaunched_ = true;
  bindReleased_ = true;
  if (!HasParts()) return;
  bindLevels_.fill(0);
  bindTargetLevels_.fill(0);
  for (int i = 0; i < PartCount; ++i) controller->SetPartWeight(static_cast<PartId>(i), 0);
  DoLaunch(velocity);
}

}  // namespace Doduva::Bola
