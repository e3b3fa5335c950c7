// What a bound person does with its body, in every physics step: it trembles, struggles, flails, glares. But for tremble
// and convulsion nothing is pushed. Muscles get other targets; joints, rope and floor make of them what they can.
#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "game/people/bound/IFallReaction.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/elements/electric/ZapConvulsionMath.h"

namespace Doduva::Bola {

using ActiveRagdoll::RagdollPart;
using ActiveRagdoll::RagdollPartId;

namespace {
// Moves a bound person in each physics step. StepBoundMotion first applies tremble, convulsion and
// flail, then lets StepBindLevels update how firmly the parts are held, and only after that
// struggle, sit-ups and glare. The first two add torque to the bodies, while the others turn the
// muscles' targets relative to the parent part. Struggle shrinks as the coils hold a part more
// firmly, through FreeShare. A turned target has to be reset explicitly, which is why the paths
// that stop a motion write an identity turn.
constexpr float ZapPhaseStep = 0.9f;  // rad from one convulsing part to the next

// Bones lie along their own x and bend about z: docs/people.md.
constexpr Vec3 Along{1, 0, 0}, Across{0, 0, 1}, Ahead{0, 1, 0};

// True for upper arms only; they are the arm parts that the two tables below turn.
bool IsArm(RagdollPartId part) { return part == RagdollPartId::LeftUpperArm || part == RagdollPartId::RightUpperArm; }
// Free arms row to the sides, as of somebody who is losing balance.
float ArmSpread(RagdollPartId part) { return part == RagdollPartId::LeftUpperArm ? 0.6f : part == RagdollPartId::RightUpperArm ? -0.6f : 0.0f; }

// 0..1 of its strength, so long after the bind. It tires, but never gives up.
float StrengthAfter(float seconds) { return Lerp(1, 1.0f / 3, seconds / 4); }

// Tremble and convulsion: parts turn to and fro about their length, and nod a little.
void Shake(Rigidbody& body, float turn, float nod) {
  // The axes are fixed to the bone, so they are rotated into world space before they become a
  // torque. As an acceleration it shakes heavy and light parts alike.
  const Quat rotation = body.Rotation();
  body.AddTorque(rotation * Along * turn + rotation * Across * (0.6f * nod), Push::Acceleration);
}
}  // namespace

// Left and right limbs are offset by Pi, half a cycle, before each part's random phase is added.
// The order matters: strugglePhases_ and struggleFreqMul_ are indexed alike, and ApplySitUps
// borrows entry 0.
const std::array<StrugglePartSpec, 7> RagdollBindable::StruggleParts{{
    {PartId::Head, Along, true, 1, 0},
    {PartId::LeftLowerLeg, Across, false, 1, 0},
    {PartId::RightLowerLeg, Across, false, 1, Pi},
    {PartId::LeftFoot, Across, false, 0.6f, 0},
    {PartId::RightFoot, Across, false, 0.6f, Pi},
    {PartId::LeftUpperArm, Across, false, 1, 0},
    {PartId::RightUpperArm, Across, false, 1, Pi},
}};

// ApplyVerticalLoopFlail depends on this order: the arms must be neighbours, at 1 and 2, to get
// opposite senses, and entry 3, the left thigh, lends its phase to both thighs. The shins' offsets
// lie a quarter cycle from those of their thighs.
const std::array<StrugglePartSpec, 7> RagdollBindable::FlailParts{{
    {PartId::Head, Along, true, 1, 0},
    {PartId::LeftUpperArm, Across, false, 1, 0},
    {PartId::RightUpperArm, Across, false, 1, Pi},
    {PartId::LeftUpperLeg, Across, false, 1, Pi},
    {PartId::RightUpperLeg, Across, false, 1, 0},
    {PartId::LeftLowerLeg, Across, false, 0.6f, Pi / 2},
    {PartId::RightLowerLeg, Across, false, 0.6f, 3 * Pi / 2},
}};

void RagdollBindable::OnPhysicsStep() {
  const float dt = Time::Delta();
  StepBoundMotion(dt);
  // The reaction is stepped only while its component is active, and after the bound motion of the
  // same step.
  if (fallReaction_ && fallReactionComponent_->IsActiveAndEnabled()) fallReaction_->Step(dt);
}

void RagdollBindable::StepBoundMotion(float dt) {
  if (bindReleased_ || !HasParts()) return;
  if (!suppressBoundMotion_) {
    if (enableBindHeadVibration && isBound_) ApplyBindHeadVibration(dt);
    // Convulsion and flail don't ask whether the partial bind is active, unlike what follows the
    // next return.
    if (zapConvulsionDuration_ > 0) ApplyZapConvulsion(dt);
    if (verticalLoopFlailActive_) ApplyVerticalLoopFlail(dt);
  }
  if (!partialBindActive_) return;
  // Runs even when motion is suppressed, so the coils' hold keeps developing while the person is
  // kept still.
  StepBindLevels(dt);
  if (suppressBoundMotion_) return;
  // Goes before ApplySitUps, which reads the clock advanced here.
  ApplyStruggle(dt);
  ApplySitUps();
  if (enableGlareHeadAim) ApplyGlareHeadAim();
}

// Local axes are turned by this into world space, so a target swings relative to the parent part.
// Parts without a parent body use the world's own axes.
Quat RagdollBindable::ParentRotation(PartId part) const {
  const RagdollPart* parent = PartOf(part).parent;
  return parent && parent->body ? parent->body->Rotation() : Quat();
}

// ---- Tremble and convulsion --------------------------------------------------------------------

void RagdollBindable::ApplyBindHeadVibration(float dt) {
  Rigidbody* head = PartOf(PartId::Head).body.get();
  // A torque of 0 or less switches the tremble off, and its clock then stands still.
  if (bindHeadVibrationTorque <= 0 || !head) return;
  bindVibrationTime_ += dt;
  const float angle = 2 * Pi * bindHeadVibrationFrequencyHz * bindVibrationTime_;
  // The nod runs 1.3 times as fast as the turn and starts 1.1 rad ahead, so the two don't rise and
  // fall together and the head doesn't just rock along one line.
  Shake(*head, bindHeadVibrationTorque * std::sin(angle), bindHeadVibrationTorque * std::sin(1.1f + 1.3f * angle));
}

void RagdollBindable::TriggerZapConvulsion(float duration, float frequencyHz, float torque) {
  // A call without duration or torque is ignored and leaves a running convulsion alone; any other
  // call replaces it and starts from the beginning.
  if (duration <= 0 || torque <= 0) return;
  zapConvulsionDuration_ = duration;
  zapConvulsionFrequencyHz_ = frequencyHz;
  zapConvulsionTorque_ = torque;
  zapConvulsionElapsed_ = 0;
}

void RagdollBindable::ApplyZapConvulsion(float dt) {
  zapConvulsionElapsed_ += dt;
  if (!ZapConvulsionMath::Active(zapConvulsionElapsed_, zapConvulsionDuration_)) {
    // A duration of 0 is what marks the convulsion as over for StepBoundMotion.
    zapConvulsionDuration_ = 0;
    return;
  }
  const float strength = ZapConvulsionMath::Envelope01(zapConvulsionElapsed_, zapConvulsionDuration_) * zapConvulsionTorque_;
  float phase = 0;
  for (const PartId part : PersonBones::CoreParts) {
    if (Rigidbody* body = PartOf(part).body.get()) {
      Shake(*body, strength * ZapConvulsionMath::Torque01(zapConvulsionElapsed_, zapConvulsionFrequencyHz_, phase),
            strength * ZapConvulsionMath::Torque01(zapConvulsionElapsed_, 1.3f * zapConvulsionFrequencyHz_, phase + 1.1f));
    }
    // Advances for a part without a body too, so the others keep their phases. The third part
    // always has 1.8 rad.
    phase += ZapPhaseStep;
  }
}

// ---- Struggle and glare ------------------------------------------------------------------------

void RagdollBindable::InitStruggle() {
  struggleTime_ = 0;
  for (std::size_t i = 0; i < StruggleParts.size(); ++i) {
    // Random phases and slightly different paces keep the parts, and people bound at the same
    // time, from moving in unison.
    strugglePhases_[i] = Random::Range(0.0f, 2 * Pi);
    struggleFreqMul_[i] = Random::Jittered(1, struggleFreqJitter);
  }
}

// Falls from 1 to 0 as the level reaches the freeze threshold: a level of 0.3 with a threshold of
// 0.6 leaves 0.5. The floor of 0.01 prevents a division by zero.
float RagdollBindable::FreeShare(PartId part) const { return 1 - Clamp01(bindLevels_[Index(part)] / std::max(poseFreezeThreshold, 0.01f)); }

void RagdollBindable::ApplyStruggle(float dt) {
  struggleTime_ += dt;
  // Two declines multiply. With a struggleDecayTime of 10 s, after 2 s the tiring gives 2/3 and
  // the decay 0.8, about 0.53 together. A decay time of 0 or less leaves only the tiring, which
  // doesn't reach 0.
  const float strength =
      StrengthAfter(struggleTime_) * (struggleDecayTime > 0 ? Clamp01(1 - struggleTime_ / struggleDecayTime) : 1);
  // A larger BindSpeedScale slows the struggle.
  const float pace = 2 * Pi * struggleFrequencyHz / BindSpeedScale();
  for (std::size_t i = 0; i < StruggleParts.size(); ++i) {
    const StrugglePartSpec& spec = StruggleParts[i];
    const float widest = spec.isHead ? struggleHeadAmplitudeDeg : IsArm(spec.id) ? struggleArmAmplitudeDeg : struggleLegAmplitudeDeg;
    const float reach = spec.ampScale * widest * FreeShare(spec.id) * strength;
    if (!enableStruggle || reach <= 0.01f) {
      // Without this reset, a part that has just become held would keep the last angle it was
      // turned to.
      controller->TurnPartTarget(spec.id, Quat());
      continue;
    }
    const Quat parent = ParentRotation(spec.id);
    const float angle = reach * std::sin(spec.phaseOffset + strugglePhases_[i] + pace * struggleFreqMul_[i] * struggleTime_);
    // The swing follows the sine, but the sideways spread depends on reach alone and so stays
    // steady. It is 0 for all but the upper arms, where it has opposite signs.
    controller->TurnPartTarget(spec.id, AngleAxis(angle, parent * spec.localAxis) * AngleAxis(ArmSpread(spec.id) * reach, parent * Ahead));
  }
}

// Whoever lies lifts its chest again and again, to see who did that: it sits up, or arches its back.
void RagdollBindable::ApplySitUps() {
  const Rigidbody* chest = PartOf(PartId::Torso).body.get();
  const std::optional<PersonShape::AxisLine> body = shape.TryEstimateBodyAxis();
  // Fades in as the body tilts: an axis y of 0.6 or more gives 0, 0.4 gives 0.5 and 0.2 or less
  // gives 1. The absolute value treats head up and head down alike.
  const float lying = body ? Clamp01(1.5f - 2.5f * std::abs(body->axis.y)) : 0;
  if (struggleSitUpDeg <= 0 || !chest || lying == 0) return controller->TurnPartTarget(PartId::Torso, Quat());
  const float frequencyHz = 0.8f / BindSpeedScale();
  // The sum runs from -0.5 to 1.5, beyond both ends of 0..1, so that the effort can rest at the
  // bottom and hold at the top instead of swinging evenly.
  const float effort = lying * SmoothStep01(0.5f + std::sin(strugglePhases_[0] + 2 * Pi * frequencyHz * struggleTime_));
  // From the chest's own y axis: 1 when it points straight down, -1 straight up, and near 0 on the
  // side, where there is no lift. The sign decides which way the torso bends.
  const float facesUp = -(chest->Rotation() * Ahead).y;
  controller->TurnPartTarget(PartId::Torso,
                             AngleAxis(facesUp * effort * struggleSitUpDeg, ParentRotation(PartId::Torso) * Across));
}

void RagdollBindable::ApplyGlareHeadAim() {
  const Camera* camera = Camera::Main();
  if (!camera) return;
  const float free = FreeShare(PartId::Head);
  if (free <= 0.01f) return controller->TurnPartTarget(PartId::Head, Quat());
  // The free share limits the angle: half free, with a maximum of 60°, the head turns by up to
  // 30°.
  controller->SetPartLookAt(PartId::Head, camera->Owner().Position(), glareGazeAxis, free * glareHeadMaxAngleDeg);
}

// ---- In a rope over head and legs --------------------------------------------------------------

void RagdollBindable::ApplyVerticalLoopFlail(float dt) {
  flailTime_ += dt;
  const float slowness = BindSpeedScale(), frequency = struggleFrequencyHz / slowness,
              strength = StrengthAfter(flailTime_);
  for (std::size_t i = 0; i < FlailParts.size(); ++i) {
    const StrugglePartSpec& spec = FlailParts[i];
    const Quat parent = ParentRotation(spec.id);
    const float phase = spec.phaseOffset + flailPhases_[i];
    const bool isArm = IsArm(spec.id);
    if (IsVerticalLoopCaught(static_cast<int>(spec.id))) {
      // Both thighs tug as one, two arms against each other.
      const float seed = isArm ? flailPhases_[i] : flailPhases_[3];
      // The arms have neighbouring indices, so their sums differ by 1 and just one of them falls
      // in the upper half. With a phase of 0.5, arm 1 gives 1.5 and pulls with -1, while arm 2
      // gives 2.5, wraps to 0.5 and pulls with 1.
      const float sense = isArm && std::fmod(flailArmPhases_[2] + static_cast<float>(i), 2.0f) >= 1 ? -1 : 1;
      const float reach = isArm ? verticalLoopCaughtArmDeg : verticalLoopCaughtThighDeg;
      // Time is divided by slowness, so larger scales tug more slowly; the floor prevents a
      // division by zero.
      const float angle = sense * strength * reach * VerticalLoopTug(flailTime_ / std::max(slowness, 0.001f), seed);
      controller->TurnPartTarget(spec.id, AngleAxis(angle, parent * spec.localAxis));
    } else if (isArm && flailFreeArms_) {
      // Free arms get two angles with separate phases, one about each axis, so the hands don't
      // merely swing to and fro in one plane.
      const Vec2 angles = VerticalLoopFreeArmAngles(
          flailTime_, frequency * flailFreqMul_[i], strength * verticalLoopTangleArmDeg, phase,
          spec.phaseOffset + flailArmPhases_[0], spec.phaseOffset + flailArmPhases_[1]);
      controller->TurnPartTarget(spec.id, AngleAxis(angles.x, parent * Across) * AngleAxis(angles.y, parent * Ahead));
    } else {
      const float reach = spec.isHead ? struggleHeadAmplitudeDeg : isArm ? verticalLoopFlailArmDeg : verticalLoopFlailLegDeg;
      // All remaining parts swing in a plain sine, each with its own phase and pace.
      const float angle =
          strength * spec.ampScale * reach * std::sin(phase + 2 * Pi * frequency * flailFreqMul_[i] * flailTime_);
      controller->TurnPartTarget(spec.id, AngleAxis(angle, parent * spec.localAxis));
    }
  }
}

// ---- Switched off by gimmicks ------------------------------------------------------------------

void RagdollBindable::SuppressBoundBodyMotion(bool suppress, bool keepAttentionPoseSuppressed) {
  const bool before = suppressAttentionPose_;
  suppressBoundMotion_ = suppress;
  // The attention pose can stay off after motion resumes: suppress = false with
  // keepAttentionPoseSuppressed = true does that.
  suppressAttentionPose_ = suppress || keepAttentionPoseSuppressed;
  if (!HasParts()) return;
  // Only at the change from allowed to suppressed, so repeated calls don't clear the pose again.
  // The flags above are kept even if there are no parts yet.
  if (!before && suppressAttentionPose_) controller->ClearAttentionPose();
  if (!suppress) return;
  // Once suppressed, StepBoundMotion no longer writes these targets, so the last turns would stay
  // as a twisted pose. Torso and both tables together cover every part that struggle, sit-ups,
  // glare and flail turn; parts listed twice do no harm.
  controller->TurnPartTarget(PartId::Torso, Quat());
  for (const auto* parts : {&StruggleParts, &FlailParts})
    for (const StrugglePartSpec& spec : *parts) controller->TurnPartTarget(spec.id, Quat());
}

void RagdollBindable::SuppressStandingSupport() {
  // Noted even without parts; dropping the support needs them.
  blowAwayLaunched_ = true;
  if (HasParts()) DropSupport();
}

}  // namespace Doduva::Bola
