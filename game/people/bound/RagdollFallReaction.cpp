/*
 * Watches the speed of a person's hips and the room below them, and plays a fall with scream, face
 * and moving limbs until it ends. Step drives it all: Watch collects time until Begin starts a
 * fall, and from then on each step looks for a takeover and for an end before it moves a limb. Arm
 * A flails at random, any other windmills. Both mark the parts they move in touched_, and End
 * releases exactly those. Init has to supply controller and config first; without a controller
 * Step does nothing.
 */
#include "game/people/bound/RagdollFallReaction.h"

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "engine/sound/Sound.h"
#include "game/elements/electric/RagdollZapCollapse.h"
#include "game/elements/fire/burning/RagdollBurnBounceSequence.h"
#include "game/elements/fire/burning/RagdollBurnPanic.h"
#include "game/elements/ice/RagdollIceFreezeReaction.h"
#include "game/elements/magnet/MagnetAttractor.h"
#include "game/elements/water/jet/RagdollWaterJetReaction.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/sound/SeManager.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva::Bola {

ASSET(FallReactConfig);
COMPONENT(RagdollFallReaction);

std::shared_ptr<const FallReactConfig> FallReactConfig::Load() {
  auto packaged = Assets::Load<FallReactConfig>("FallReactConfig");
  // Without a packaged config the defaults apply, so the result is not null.
  return packaged ? packaged : std::make_shared<FallReactConfig>();
}

void RagdollFallReaction::ApplyIfOn(RagdollBindable& person) {
  // Without a controller there are no limbs to move, so the person gets no reaction at all.
  const FeatureArm arm = person.controller ? ResolveArm(&person) : FeatureArm::None;
  if (arm != FeatureArm::None) person.Owner().GetOrAdd<RagdollFallReaction>().Init(arm, FallReactConfig::Load());
}

void RagdollFallReaction::Init(FeatureArm arm, std::shared_ptr<const FallReactConfig> config) {
  // Has to come before the new values, since End releases the limbs through the old controller and
  // reads the old config. On the first Init nobody is falling, and End returns before it touches
  // either.
  End(EndReason::Disabled);
  arm_ = arm;
  config_ = std::move(config);
  person_ = Owner().Get<RagdollBindable>();
  controller_ = Owner().Get<ActiveRagdoll::ActiveRagdollController>();
  // Only Flail reads these; Windmill runs all limbs off one clock.
  for (Beat& beat : beats_)
    beat = {Random::Range(0.0f, 2 * Pi), Random::Range(0.0f, 2 * Pi), Random::Range(0.8f, 1.25f)};
  person_->SetFallReaction(this);
}

bool RagdollFallReaction::ScreamedRecently(const SceneObject& person) {
  const auto* reaction = person.Get<RagdollFallReaction>();
  // False before Init. Somebody who has not screamed yet has −Infinity here, which makes the time
  // since then endless.
  return reaction && reaction->config_ && Time::Now() - reaction->lastScreamAt_ < reaction->config_->screamCooldown;
}

// ---- The fall ----------------------------------------------------------------------------------

void RagdollFallReaction::Step(float seconds) {
  if (!controller_ || controller_->Parts().empty()) return;
  // The first part is taken to be the hips, here and in MeasureClearance.
  const Rigidbody* hips = controller_->Parts().front().body.get();
  if (!hips) return;
  const float downSpeed = -hips->Velocity().y;
  // Kinematic hips are moved by something else, so their speed does not count as falling.
  if (!falling_) return Watch(hips->IsKinematic() ? 0 : downSpeed, seconds);

  elapsed_ += seconds;
  // Asked before the ordinary ends, so that a takeover in the same step as a landing counts as
  // Yielded.
  if (IsTakenOver()) return End(EndReason::Yielded);
  const float clearance = MeasureClearance();
  // Only an unbroken slow spell counts; one faster step starts it again.
  settledSeconds_ = downSpeed < config_->settleSpeed ? settledSeconds_ + seconds : 0;
  if (const EndReason reason = HowItEnds(*config_, elapsed_, clearance, settledSeconds_); reason != EndReason::None)
    return End(reason);
  // The fall is still timed and ended above, but face and limbs stay alone.
  if (observeOnly) return;
  // The exchange runs only once the time is up, so the face changes once in a fall. Begin sets the
  // flag back.
  if (elapsed_ >= config_->shockedSeconds && !std::exchange(isTerrified_, true))
    face_.Change(ExpressionType::Terrified);
  if (arm_ == FeatureArm::A)
    Flail(std::max(downSpeed, 0.0f));
  else
    Windmill(WindmillFade(clearance, config_->landClearance, config_->windmillFadeClearance));
}

void RagdollFallReaction::Watch(float downSpeed, float seconds) {
  // The speed must last without a break, so a short jolt is no fall.
  candidateSeconds_ = downSpeed > config_->fallSpeed ? candidateSeconds_ + seconds : 0;
  // The cheap tests come first, and the ray is cast only when they pass. The collected time is
  // kept here, so the fall begins as soon as the pause is over or there is room enough below.
  if (candidateSeconds_ < config_->fallHoldSeconds || Time::Now() < rearmAt_ ||
      MeasureClearance() < config_->minClearance)
    return;
  if (IsTakenOver())
    candidateSeconds_ = 0;
  else
    Begin();
}

// The timeout goes first and needs no grace; landing and settling both wait for it, so a fall that
// starts near the ground does not end at once. Over nothing the clearance is infinite, and only
// the timeout or settling can end the fall.
RagdollFallReaction::EndReason RagdollFallReaction::HowItEnds(const FallReactConfig& config, float elapsed,
                                                              float clearance, float settledSeconds) {
  if (elapsed >= config.timeoutSeconds) return EndReason::Timeout;
  if (elapsed >= config.landGraceSeconds && clearance < config.landClearance) return EndReason::Landed;
  return settledSeconds >= config.settleHoldSeconds && elapsed >= config.landGraceSeconds ? EndReason::Settled
                                                                                          : EndReason::None;
}

void RagdollFallReaction::Begin() {
  falling_ = true;
  isTerrified_ = false;
  elapsed_ = settledSeconds_ = 0;
  if (observeOnly) return;
  // Must be worked out before Scream, which resets the time it compares with. That time outlasts a
  // fall, so a second fall soon after the first is silent.
  const bool screams = Time::Now() - lastScreamAt_ >= config_->screamCooldown;
  if (screams) Scream();
  face_.Show(Owner(), ExpressionType::Shocked, 1, screams && !config_->screamClips.empty());
}

void RagdollFallReaction::Scream() {
  // Noted even when there are no clips, so the cooldown runs all the same.
  lastScreamAt_ = Time::Now();
  SeManager::Instance().PlayVaried(config_->screamClips, config_->screamVolume, config_->screamPitchMin,
                                   config_->screamPitchMax);
}

void RagdollFallReaction::End(EndReason reason) {
  // Does nothing unless a fall is on, which lets Init and OnDisable call it at any time. A fall
  // that is over keeps its first reason.
  if (!std::exchange(falling_, false)) return;
  lastEndReason_ = reason;
  candidateSeconds_ = 0;
  // Keeps a bounce from starting the next fall at once.
  rearmAt_ = Time::Now() + config_->rearmSeconds;
  for (int i = 0; i < PartCount; ++i) Release(static_cast<PartId>(i));
  if (reason == EndReason::Yielded)
    face_.Leave();
  else
    face_.End();
}

// Who only lies limp, because he was thrown, is held by himself.
bool RagdollFallReaction::IsTakenOver() const {
  const SceneObject& self = Owner();
  // The game and each of the reactions may be missing, and a missing one claims nothing.
  const auto* game = GimmickVehicleKit::GameOf(this);
  const auto* bounce = self.Get<RagdollBurnBounceSequence>();
  const auto* panic = self.Get<RagdollBurnPanic>();
  const auto* jet = self.Get<RagdollWaterJetReaction>();
  const auto* shock = self.Get<RagdollZapCollapse>();
  const auto* ice = self.Get<RagdollIceFreezeReaction>();
  if (!person_->May(person_.get()).struggles || (game && game->IsForfeited(person_.get())) ||
      (bounce && std::string_view(bounce->PhaseName()) == "Airborne") || (panic && panic->IsPlaying()) ||
      (jet && jet->IsJetting()) || (shock && shock->IsStunned()) || (ice && ice->IsFrozen()))
    return true;
  // Looked for last, so that a person who is already claimed skips the search.
  std::vector<MagnetAttractor*> magnets;
  FindAll(magnets);
  return std::any_of(magnets.begin(), magnets.end(),
                     [this](const MagnetAttractor* magnet) { return magnet->IsPullingEnemy(*person_); });
}

// Neither he himself, nor his rope, nor what falls with him is ground.
float RagdollFallReaction::MeasureClearance() const {
  constexpr float farthest = 60;  // m
  const auto isGround = [this](const Hit& hit) {
    const SceneObject& object = hit.body ? hit.body->Owner() : hit.collider->Owner();
    // A kinematic body counts as ground even while it sinks, such as a moving platform.
    const bool fallsToo = hit.body && !hit.body->IsKinematic() && hit.body->Velocity().y < -config_->fallSpeed;
    return !fallsToo && !object.IsBelow(Owner()) && !hit.collider->Owner().InParents<BolaView>();
  };
  float lowest = Infinity;
  // Measured from the lowest part, though the ray starts at the hips. With a foot at 3.2 m and
  // ground at 1 m below the hips the clearance is 2.2 m, wherever the hips are. It can be negative
  // when a part hangs below the ground that was hit.
  for (const auto& part : controller_->Parts()) lowest = std::min(lowest, part.body->Position().y);
  std::array<Hit, 16> room;
  const Vec3 hips = controller_->Parts().front().body->Position();
  for (const Hit& hit : Physics::RayAll(room, hips + Up * 0.05f, -Up, farthest))
    if (isGround(hit)) return lowest - hit.point.y;
  // Ground more than 60 m down counts as none.
  return Infinity;
}

// ---- Arms and legs -------------------------------------------------------------------------------

float RagdollFallReaction::HeldBy(PartId part) const { return Clamp01(person_->GetBindTargetLevel(part)); }

void RagdollFallReaction::Turn(PartId part, Quat turn, float strength) {
  controller_->TurnPartTarget(part, turn);
  // The more the rope holds a part, the less muscle it gets; strength is 1 for a free part.
  controller_->SetPartMuscleFloor(part, strength * config_->flailMuscleFloor);
  touched_[static_cast<std::size_t>(part)] = true;
}

void RagdollFallReaction::Aim(PartId part, Vec3 direction, float maxDeg, float strength) {
  constexpr float away = 10;  // m
  // The point is so far off that small movements of the part hardly change its direction.
  const Vec3 from = controller_->Part(part)->body->WorldCenterOfMass();
  controller_->SetPartLookAt(part, from + direction * away, -Right, maxDeg);  // bones point along their −x
  controller_->SetPartMuscleFloor(part, strength * config_->flailMuscleFloor);
  touched_[static_cast<std::size_t>(part)] = true;
}

void RagdollFallReaction::Release(PartId part) {
  // The mark is cleared even when the controller is gone, and parts that were not touched are left
  // alone, so other users of the controller keep their targets.
  if (!std::exchange(touched_[static_cast<std::size_t>(part)], false) || !controller_) return;
  controller_->TurnPartTarget(part, Quat());
  controller_->SetPartMuscleFloor(part, 0);
}

void RagdollFallReaction::Flail(float downSpeed) {
  const FallReactConfig& c = *config_;
  const std::pair<PartId, float> limbs[] = {{PartId::LeftUpperArm, c.flailUpperArmDeg},
                                            {PartId::RightUpperArm, c.flailUpperArmDeg},
                                            {PartId::LeftLowerArm, c.flailLowerArmDeg},
                                            {PartId::RightLowerArm, c.flailLowerArmDeg},
                                            {PartId::LeftUpperLeg, c.flailUpperLegDeg},
                                            {PartId::RightUpperLeg, c.flailUpperLegDeg},
                                            {PartId::LeftLowerLeg, c.flailLowerLegDeg},
                                            {PartId::RightLowerLeg, c.flailLowerLegDeg},
                                            {PartId::Head, c.flailHeadDeg}};
  for (const auto& [part, maxDeg] : limbs) {
    const auto* parent = controller_->Part(part)->parent;
    const float held = HeldBy(part), reach = FlailAmplitude(maxDeg, held, downSpeed, c.flailRefSpeed);
    // A swing too small to see is released, not left standing at its last angle.
    if (reach < 0.5f || !parent) {
      Release(part);
      continue;
    }
    const Beat& beat = beats_[static_cast<std::size_t>(part)];
    const float hz = c.flailFrequencyHz * beat.frequency;
    // The sideways swing is smaller, slower and has its phases exchanged, so the limb does not
    // just go back and forth along one line.
    const float bend = reach * FlailNoise(elapsed_, hz, beat.phaseA, beat.phaseB),
                aside = 0.6f * reach * FlailNoise(elapsed_, 0.83f * hz, beat.phaseB, beat.phaseA);
    // The axes are those of the parent body, so the swing turns with a tumbling person.
    const Quat base = parent->body->Rotation();
    Turn(part, AngleAxis(bend, base * Right) * AngleAxis(aside, base * Forward), 1 - held);
  }
}

void RagdollFallReaction::Windmill(float fade) {
  const auto at = [this](PartId part) { return controller_->Part(part)->body->Position(); };
  const FallReactConfig& c = *config_;
  // The directions come from where the parts are: up from hips to head, right from shoulder to
  // shoulder. The fallbacks serve a body whose parts lie too close together.
  const Vec3 up = DirectionOr(at(PartId::Head) - at(PartId::Hips), Up);
  const Vec3 right = DirectionOr(ProjectOnPlane(at(PartId::RightUpperArm) - at(PartId::LeftUpperArm), up),
                                 Normalize(Cross(up, Forward)));
  const Vec3 forward = Cross(right, up);
  struct Limb {
    PartId upper, lower;
    float side;
    bool isArm;
  };
  static constexpr Limb limbs[] = {{PartId::LeftUpperArm, PartId::LeftLowerArm, -1, true},
                                   {PartId::RightUpperArm, PartId::RightLowerArm, 1, true},
                                   {PartId::LeftUpperLeg, PartId::LeftLowerLeg, -1, false},
                                   {PartId::RightUpperLeg, PartId::RightLowerLeg, 1, false}};
  for (const Limb& limb : limbs) {
    // The firmer hold on either half counts for the whole limb. Held at 0.25 with a fade of 0.5,
    // it may turn 180 * 0.75 * 0.5 = 67.5 degrees.
    const float held = std::max(HeldBy(limb.upper), HeldBy(limb.lower)), maxDeg = 180 * (1 - held) * fade;
    if (held >= c.windmillBindCutoff || maxDeg < 0.5f) {
      Release(limb.upper);
      Release(limb.lower);
      continue;
    }
    // Left limbs are half a turn away from right ones, so the arms alternate and the legs pedal.
    const float phase = (limb.side < 0 ? Pi : 0) + 2 * Pi * c.windmillFrequencyHz * elapsed_;
    Vec3 upper, lower;
    if (limb.isArm) {
      upper = lower = WindmillArmDirection(c, up, right, forward, limb.side, phase);
    } else {
      const float thigh = c.pedalThighDeg + std::sin(phase) * c.pedalThighSwingDeg;
      // The knee only takes away from the thigh's angle, which bends the shin backwards, and its
      // swing runs 0.6 rad ahead. With thigh 50, knee 60 and knee swing 20, phase 0 gives 50 − 60
      // − 11.3 = −21.3 degrees.
      const float shin = thigh - c.pedalKneeDeg - std::sin(phase + 0.6f) * c.pedalKneeSwingDeg;
      const Vec3 aside = right * (limb.side * c.pedalSplay);
      upper = Normalize(SagittalDirection(up, forward, thigh) + aside);
      lower = Normalize(SagittalDirection(up, forward, shin) + aside);
    }
    Aim(limb.upper, upper, maxDeg, 1 - held);
    Aim(limb.lower, lower, maxDeg, 1 - held);
  }
}

// ---- Rules by themselves -------------------------------------------------------------------------

float RagdollFallReaction::FlailAmplitude(float maxDeg, float bindLevel, float fallSpeed, float refSpeed) {
  // Swing of 40 degrees, held at 0.25, falling at half the reference speed: 40 * 0.75 * 0.5 = 15.
  // A reference speed near zero means full swing at any speed and avoids the division.
  return std::max(maxDeg, 0.0f) * (1 - Clamp01(bindLevel)) * (refSpeed > 1e-4f ? Clamp01(fallSpeed / refSpeed) : 1);
}

float RagdollFallReaction::FlailNoise(float time, float freqHz, float phaseA, float phaseB) {
  const float turn = 2 * Pi * freqHz * time;
  // The weights add up to 1, which keeps the sum within −1..1. The second wave is 1.73 times as
  // fast, so the pattern takes long to repeat.
  return 0.62f * std::sin(turn + phaseA) + 0.38f * std::sin(1.73f * turn + phaseB);
}

Vec3 RagdollFallReaction::WindmillArmDirection(const FallReactConfig& config, Vec3 up, Vec3 right, Vec3 forward,
                                               float side, float phase) {
  const Vec3 center = up * config.windmillArmCenterUp + right * (side * config.windmillArmCenterOut) +
                      forward * config.windmillArmCenterFwd;
  // The arm points at a circle in the plane of up and forward: phase 0 is its top, a quarter turn
  // its front. Side only shifts the center, so both arms circle the same way. Up stands in if
  // center and circle cancel out.
  return DirectionOr(center + (up * std::cos(phase) + forward * std::sin(phase)) * config.windmillArmRadius, up);
}

Vec3 RagdollFallReaction::SagittalDirection(Vec3 up, Vec3 forward, float angleDeg) {
  return forward * std::sin(angleDeg * DegToRad) - up * std::cos(angleDeg * DegToRad);
}

float RagdollFallReaction::WindmillFade(float clearance, float landClearance, float fadeClearance) {
  // With landing at 1 m and fading from 3 m, a clearance of 1.5 m gives 0.25. Without a span
  // between the two there is no fade, and no division by zero.
  return landClearance >= fadeClearance ? 1 : Clamp01((clearance - landClearance) / (fadeClearance - landClearance));
}

}  // namespace Doduva::Bola
