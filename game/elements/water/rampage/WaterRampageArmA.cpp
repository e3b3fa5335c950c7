/*
 * Moves ragdolls by accelerations and velocity changes worked out from the profile: one somersault
 * for a slip, a shove for each jet hit, and a thrust from the mouth for the bearer. Slips and
 * shoves keep no state in the arm. The bearer's recoil advances pulses_, so the same arm must
 * serve a jet throughout for strong and weak to alternate. The static rules only calculate; the
 * overrides read the bodies' motion, pass it to them and apply the result.
 */
#include "game/elements/water/rampage/WaterRampageArmA.h"

#include "engine/physics/Rigidbody.h"
#include "game/elements/water/jet/AngularLimitRaise.h"
#include "game/elements/water/jet/BodyMotion.h"
#include "game/elements/water/jet/JetRecoil.h"
#include "game/elements/water/rampage/WaterRampageArmAProfile.h"
#include "game/elements/water/rampage/WaterRampageFaint.h"
#include "game/elements/wind/WindTornadoMath.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"

namespace Doduva::Bola {

WaterRampageArmA::WaterRampageArmA(std::shared_ptr<const Profile> profile)
    : profile_(profile ? std::move(profile) : std::make_shared<Profile>()) {}

// ---- Whoever slips -------------------------------------------------------------------------------

// Feet forward and up.
Vec3 WaterRampageArmA::BackflipOmega(Vec3 forward, float speed) {
  return Cross(DirectionOr(Flat(forward), Zero), Up) * speed;
}

Vec3 WaterRampageArmA::TripLinearDelta(Vec3 comVelocity, float carryOver, float lift) {
  return Up * lift - Flat(comVelocity) * (1 - Clamp01(carryOver));
}

void WaterRampageArmA::OnTrip(const WaterRampageTripContext& trip) {
  const auto motion = BodyMotion::Of(trip.target);
  if (!motion || trip.target.IsBound()) return;
  trip.target.controller->Relax();
  AngularLimitRaise::Hold(trip.target, profile_->tripMaxAngularVelocity, profile_->tripRaiseSeconds);
  trip.target.ApplyClusterRigidField(
      TripLinearDelta(motion->velocity, profile_->tripCarryOver, profile_->tripLiftSpeed),
      BackflipOmega(trip.target.controller->CharacterForward(), profile_->tripFlipSpeed), motion->center);
}

// ---- Whoever is in the jet -----------------------------------------------------------------------

float WaterRampageArmA::PushAccel(float distance, float range, const Profile& profile) {
  return profile.pushAccelNear * Lerp(1.0f, profile.pushFarScale, range > 0 ? distance / range : 0);
}

void WaterRampageArmA::OnJetHit(const WaterRampageJetHitContext& hit) {
  // Only the first hit drops somebody and starts the watch for a faint; the shove below also
  // reaches the bound and the fainted.
  if (hit.firstHit && !hit.fainted && !hit.victim.IsBound()) {
    GimmickRagdoll::Drop(&hit.victim);  // limp
    WaterRampageFaint::For(hit.victim).BeginTripWatch(hit.common);
  }
  const Vec3 along = DirectionOr(Flat(hit.dir), Zero);
  if (along == Zero) return;
  const Rigidbody* anchor = hit.victim.ClusterAnchorBody();
  const Vec3 velocity = anchor ? anchor->Velocity() : Zero;
  const float push = PushAccel(hit.distance, hit.range, *profile_);
  Vec3 accel{};
  // Each limit only ends its own push and brakes nothing, so somebody at full speed along the jet
  // can still be lifted.
  if (Dot(along, velocity) < profile_->pushMaxSpeed) accel += along * push;
  if (velocity.y < profile_->pushLiftMaxSpeed) accel += Up * (push * profile_->pushLiftRatio);
  hit.victim.AddClusterAcceleration(accel);
}

// ---- Whoever spouts it ---------------------------------------------------------------------------

void WaterRampageArmA::PulseTrain::Advance(float elapsed, const Profile& profile, RandomStream& rng) {
  constexpr int most = 32;           // in one step
  constexpr float shortest = 0.02f;  // s
  if (!end_) end_ = elapsed;
  // Lengths are added to the last end, not to elapsed, so a late step catches up without drift.
  // The shortest length keeps the loop advancing even if a range is 0.
  for (int i = 0; i < most && elapsed >= *end_; ++i) {
    strong_ = !strong_;
    const Vec2 seconds = strong_ ? profile.strongSeconds : profile.weakSeconds;
    *end_ += std::max(rng.Range(std::min(seconds.x, seconds.y), std::max(seconds.x, seconds.y)), shortest);
    ++entered_;
  }
}

Vec3 WaterRampageArmA::CapHorizontal(Vec3 accel, Vec3 velocity, float maxSpeed) {
  const Vec3 way = Flat(velocity);
  return Length(way) < maxSpeed ? accel : WindTornadoMath::RemoveComponentAlong(accel, way);
}

// A spring with damping on the way out only: 2 m from the start, with a radius of 1.5 and 2 m/s
// outward, it gives 0.5 * 40 + 2 * 6 = 32 m/s² back.
Vec3 WaterRampageArmA::LeashAccel(Vec3 position, Vec3 basePos, Vec3 velocity, const Profile& profile) {
  const Vec3 offset = Flat(position - basePos);
  const float stretch = Length(offset) - profile.leashRadius;
  if (stretch <= 0) return Zero;
  const Vec3 outward = Normalize(offset);
  return -outward * (stretch * profile.leashStiffness + std::max(Dot(outward, velocity), 0.0f) * profile.leashDamping);
}

void WaterRampageArmA::ApplyBoundRecoil(const WaterRampageBoundContext& bearer) {
  constexpr float raiseSeconds = 0.3f;
  const auto motion = BodyMotion::Of(bearer.bindable);
  if (!motion) return;
  const Profile& arm = *profile_;
  pulses_.Advance(bearer.jetElapsed, arm, bearer.rng);
  AngularLimitRaise::Hold(bearer.bindable, arm.rampageMaxAngularVelocity, raiseSeconds);

  const float strength = arm.thrustAccel * (pulses_.IsStrong() ? arm.strongScale : arm.weakScale) * bearer.ramp01;
  Vec3 thrust = -DirectionOr(bearer.mouthDir, Zero) * strength;
  if (thrust.y > 0) thrust.y *= JetRecoil::HopHeadroom01(motion->center.y, bearer.basePos.y, arm.hopCeiling);
  // The leash is added after the cap, which would otherwise cut its pull too.
  bearer.bindable.AddClusterAcceleration(CapHorizontal(thrust, motion->velocity, arm.maxHorizontalSpeed) +
                                         LeashAccel(motion->center, bearer.basePos, motion->velocity, arm));

  if (arm.gyrationRadius <= 0) return;
  // Lever times thrust over the squared radius, so mass cancels out: 0.2 m across 41.6 m/s² gives
  // about 41 rad/s². The thrust is the uncapped one, so the body still turns at top speed.
  Vec3 turn = Cross(bearer.mouthOrigin - motion->center, thrust) / (arm.gyrationRadius * arm.gyrationRadius);
  if (Length(motion->spin) >= arm.maxSpin) turn = WindTornadoMath::RemoveComponentAlong(turn, motion->spin);
  // Spin and the matching acceleration round the center together turn the body as a whole.
  for (const ActiveRagdoll::RagdollPart& part : bearer.bindable.controller->Parts()) {
    if (!part.body || part.body->IsKinematic()) continue;
    part.body->AddForce(Cross(turn, part.body->WorldCenterOfMass() - motion->center), Push::Acceleration);
    part.body->AddTorque(turn, Push::Acceleration);
  }
}

}  // namespace Doduva::Bola
