// How a burning rocket flies, with the whole bundle that it carries.
#include "engine/base/Random.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/elements/ice/RagdollIceFreezeReaction.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/feelings/EmotionMath.h"
#include "game/things/explosive/FireworkRocket.h"
#include "game/throw/bundle/BindCluster.h"

namespace Doduva::Bola {

namespace {
float Swing(float x, float y) { return (Noise(x, y) - 0.5f) * 2; }  // −1..1
}  // namespace

// A v of (3, 2, 0) against a reference of (1, 0, 0) leaves (0, 2, 0), while (-3, 2, 0) passes
// untouched. The caps on speed and spin rest on this: they stop further gain, yet let braking and
// steering through.
Vec3 FireworkRocket::RemoveComponentAlong(Vec3 v, Vec3 reference) {
  return Dot(v, reference) > 0 ? ProjectOnPlane(v, reference) : v;
}

// ---- At ignition -----------------------------------------------------------------------------------

void FireworkRocket::DrawFlight() {
  const Vec3 jet = LocalJet();
  const float tilt = Random::Range(0.0f, std::abs(nozzleTiltDeg));
  const Vec3 axis = Cross(jet, Random::OnUnitSphere());
  // A cross product with the jet stands square to it, so the nozzle leans by exactly the drawn
  // tilt. If the random direction runs almost along the jet, the product is too short to give an
  // axis, and Right stands in.
  nozzleTilt_ = AngleAxis(tilt, LengthSquared(axis) < 1e-6f ? Cross(jet, Right) : axis);
  const float turn = Random::Range(0.0f, 2 * Pi);
  fallbackSpinAxis_ = {std::cos(turn), 0, std::sin(turn)};
  // Each seed starts its noise at another place, so two rockets lit together don't wobble alike.
  for (float* seed :
       {&wobbleSeed_.x, &wobbleSeed_.y, &jitterSeed_, &spinWanderSeed_.x, &spinWanderSeed_.y, &spinWanderSeed_.z})
    *seed = Random::Range(0.0f, 100.0f);
}

void FireworkRocket::CaptureFraming() {
  framingAnchor_.reset();
  const Camera* camera = Camera::Main();
  if (!camera || centerPullAccel <= 0 || Guided()) return;
  const Vec3 eye = camera->Owner().Position(), view = camera->Owner().Rotation() * Forward;
  // Depth counts along the view, not straight to the rocket: with the eye at the origin, a view of
  // (0, 0, 1) and the rocket at (3, 1, 10) it is 10, and the anchor is (0, 0, 10). Behind the
  // camera there is no anchor, and so no pull.
  const float depth = Dot(view, Owner().Position() - eye);
  if (depth > 0) framingAnchor_ = eye + view * depth;
}

void FireworkRocket::Kick() {
  if (igniteImpulseSpeed <= 0) return;
  // The jet is where the exhaust goes, so the push is its opposite. It is a change of speed, the
  // same for a light and a heavy load.
  const Vec3 kick = JetDirection() * -igniteImpulseSpeed;
  if (BindCluster* bundle = Bundle())
    bundle->ApplyBundleRigidStep(kick, Zero);
  else if (body_)
    body_->AddForce(kick, Push::VelocityChange);
}

// ---- Every step ------------------------------------------------------------------------------------

void FireworkRocket::Thrust(float dt) {
  // Push and spin share one jet direction, so that they agree within the step.
  const Vec3 jet = JetDirection();
  const Vec3 push = Acceleration(jet), spin = AngularAcceleration(jet);
  CarryFrozen();
  if (BindCluster* bundle = Bundle()) {
    // The bundle takes finished changes of velocity, so the step's length is multiplied in here:
    // 26 m/s² over 0.02 s is 0.52 m/s. The lone body gets plain accelerations, which physics
    // integrates itself.
    bundle->ApplyBundleRigidStep(push * dt, spin * dt);
  } else if (body_ && !body_->IsKinematic()) {
    body_->AddForce(push, Push::Acceleration);
    body_->AddTorque(spin, Push::Acceleration);
  }
}

// Whom it is to carry off can't be moved before his ice has grown.
bool FireworkRocket::IsFreezing() const {
  const BindCluster* bundle = Bundle();
  return bundle && RagdollIceFreezeReaction::IsAnyGrowing(*bundle);
}

// They feel no push, and would hold the bundle back: their ice leaves it, and keeps its place beside the rocket.
void FireworkRocket::CarryFrozen() {
  constexpr float backToPlace = 10;  // 1/s
  if (!body_) return;
  const Pose here{body_->Position(), body_->Rotation()};
  const BindCluster* bundle = Bundle();
  for (RagdollBindable* person : bundle ? bundle->People() : std::vector<RagdollBindable*>()) {
    const auto* ice = IceCrystalPresenter::TryGetForOwner(&person->Owner());
    if (!ice || !ice->Knockback()) continue;
    // Pairing comes before the newcomer joins the list, or he would be paired with himself. A
    // third one is paired with the first and the second, which covers each pair once.
    for (const Frozen& other : frozen_)
      if (other.person) GimmickVehicleKit::PassThrough(person->Owner(), other.person->Owner());
    GimmickVehicleKit::PassThrough(person->Owner(), Owner());
    frozen_.push_back({person, here.ToLocal(GimmickRagdoll::BodyPoint(person))});
  }
  for (const Frozen& one : frozen_) {
    if (!one.person) continue;
    const Vec3 at = GimmickRagdoll::BodyPoint(one.person.get()), spin = body_->AngularVelocity();
    // Three parts: the rocket's own speed, what its spin adds at that distance (2 rad/s at 1 m
    // square to the axis: 2 m/s), and a pull back to the kept place, 1 m/s for 0.1 m of drift.
    one.person->Owner().Get<RagdollIceFreezeReaction>()->Throw(
        body_->Velocity() + Cross(spin, at - body_->WorldCenterOfMass()) + (here.ToWorld(one.place) - at) * backToPlace,
        spin);
  }
}

Vec3 FireworkRocket::LocalJet() const { return DirectionOr(localJetDirection, Up); }

Vec3 FireworkRocket::JetDirection() const {
  const Quat rotation = Owner().Rotation();
  // With a target the jet points straight away from it and the drawn tilt is ignored. Within a
  // millimetre of it there is no direction left, so the nozzle decides again.
  const Vec3 way = Guided() ? GuidePoint() - CenterOfMass() : Zero;
  const Vec3 jet = LengthSquared(way) > 1e-6f ? -Normalize(way) : rotation * (nozzleTilt_ * LocalJet());
  if (wobbleAmplitudeDeg <= 0.01f) return Normalize(jet);
  const float time = burnTimer_ * wobbleFrequency;
  // The turn about its right acts first. A jet along its up axis wouldn't be moved by the other
  // turn, which then swings round what the first has tilted.
  const Quat wobble = AngleAxis(wobbleAmplitudeDeg * Swing(wobbleSeed_.x + time, 0), rotation * Up) *
                      AngleAxis(wobbleAmplitudeDeg * Swing(0, time + wobbleSeed_.y), rotation * Right);
  return Normalize(wobble * jet);
}

Vec3 FireworkRocket::Acceleration(Vec3 jet) const {
  const float burnt = burnDuration > 0 ? Clamp01(burnTimer_ / burnDuration) : 1;
  // With the default curve and a burn of 2.5 s the thrust is full at 0.15 s and still full at
  // 1.875 s, then sinks to a fifth.
  const float strength = thrustCurve.IsSet() ? thrustCurve.At(burnt) : 1;
  const float jitter = 1 + thrustJitter * Swing(jitterSeed_ + burnTimer_ * 8, 0);
  // The jitter is held at 0 or more, since a thrustJitter above 1 could otherwise turn the thrust
  // round.
  const Vec3 push = jet * (-strength * thrustAccel * std::max(jitter, 0.0f)) + Up * upAssistAccel + CenterPull();
  const BindCluster* bundle = Bundle();
  const Vec3 velocity = bundle ? bundle->BundleVelocity() : body_ ? body_->Velocity() : Zero;
  return maxSpeed > 0 && Length(velocity) >= maxSpeed ? RemoveComponentAlong(push, velocity) : push;
}

Vec3 FireworkRocket::CenterPull() const {
  if (!framingAnchor_) return Zero;
  const Vec3 way = Flat(*framingAnchor_ - Owner().Position());
  // The pull fades toward the middle instead of flipping at full strength there: 1 m away with a
  // range of 4 m gives a quarter of 14, 3.5 m/s².
  const float share = centerPullRange > 0.001f ? Clamp01(Length(way) / centerPullRange) : 1;
  return Normalize(way) * (centerPullAccel * share);
}

Vec3 FireworkRocket::AngularAcceleration(Vec3 jet) const {
  const Vec3 turn =
      Guided() && guideNoseAlignAccelDeg > 0.01f ? NoseAlignment(-jet) : SpinAxis(jet) * (spinAccelDeg * DegToRad);
  if (!body_ || maxSpinDeg <= 0 || Length(body_->AngularVelocity()) < maxSpinDeg * DegToRad) return turn;
  return RemoveComponentAlong(turn, body_->AngularVelocity());
}

Vec3 FireworkRocket::SpinAxis(Vec3 jet) const {
  // This is the direction of the torque that a push against the jet exerts at the nozzle. Only the
  // direction is used; spinAccelDeg alone sets the strength.
  const Vec3 lever = Cross(jet, Owner().PointToWorld(localNozzleOffset) - CenterOfMass());
  const Vec3 axis = DirectionOr(lever, fallbackSpinAxis_);
  if (spinAxisRandomness <= 0.001f) return axis;
  const float time = burnTimer_ * spinAxisWanderHz;
  const Vec3 wander = DirectionOr(
      {Swing(spinWanderSeed_.x + time, 0), Swing(time + spinWanderSeed_.y, 0), Swing(time + spinWanderSeed_.z, 0)},
      axis);
  // The axis goes the given share of the way to the wandering one: 80° apart at 0.75, it turns by
  // 60°. The limit is in radians here, hence the conversion.
  return RotateTowards(axis, wander, Angle(axis, wander) * DegToRad * spinAxisRandomness, 0);
}

Vec3 FireworkRocket::CenterOfMass() const {
  if (const BindCluster* bundle = Bundle())
    if (const auto center = bundle->TryGetBundleCenterOfMass()) return *center;
  return body_ ? body_->WorldCenterOfMass() : Owner().Position();
}

// ---- With a target ---------------------------------------------------------------------------------

Vec3 FireworkRocket::GuidePoint() const { return guideTarget->PointToWorld(guideTargetOffset); }

Vec3 FireworkRocket::NoseAlignment(Vec3 thrust) const {
  const Vec3 nose = Owner().Rotation() * -LocalJet();
  Vec3 axis = Cross(nose, thrust);
  // The cross product's length is the sine of the angle, so the turn weakens as the nose comes
  // round: 30° off gives half the acceleration. It also vanishes when the nose points exactly
  // backward, where some axis must be chosen to start the turn.
  if (LengthSquared(axis) < 1e-8f) axis = Dot(nose, thrust) > 0 ? Zero : fallbackSpinAxis_;
  const Vec3 damping = body_ ? body_->AngularVelocity() * std::max(guideNoseAlignDamping, 0.0f) : Zero;
  return axis * (guideNoseAlignAccelDeg * DegToRad) - damping;
}

bool FireworkRocket::ReachesTarget() const {
  // Distance is taken to the whole line from the rocket's origin to its nose, so a target beside
  // its body counts too.
  return Guided() && guideHitRadius > 0 &&
         Emotion::EmotionMath::DistancePointToSegment(GuidePoint(), Owner().Position(), ImpactPointWorld()) <=
             guideHitRadius;
}

void FireworkRocket::BounceOffTarget() {
  // Taking away more than the whole speed sends the bundle back: 10 m/s at 0.35 changes by -13.5
  // and leaves -3.5. Without a bundle nothing happens.
  if (BindCluster* bundle = Bundle())
    bundle->ApplyBundleRigidStep(bundle->BundleAverageVelocity() * -(1 + Clamp01(guideImpactRestitution)), Zero);
}

}  // namespace Doduva::Bola
