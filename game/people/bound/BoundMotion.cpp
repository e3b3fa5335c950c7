// What a bound person does with its body, in every physics step: it trembles, struggles, flails, glares. But for
// tremble and convulsion nothing is pushed. Muscles get other targets; joints, rope and floor make of them what they
// can.
#include "game/people/bound/BoundMotion.h"
#include "engine/base/Random.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "game/elements/electric/ZapConvulsionMath.h"
#include "game/rope/loop/VerticalLoopTanglePlan.h"

namespace Doduva::Bola {

using ActiveRagdoll::RagdollPart;
using ActiveRagdoll::RagdollPartId;

namespace {
// The phase grows by this from part to part in CoreParts, so that they don't all jerk as one
// block.
constexpr float ZapPhaseStep = 0.9f;  // rad from one convulsing part to the next

// Bones lie along their own x and bend about z: docs/people.md.
constexpr Vec3 Along{1, 0, 0}, Across{0, 0, 1}, Ahead{0, 1, 0};

bool IsArm(RagdollPartId part) { return part == RagdollPartId::LeftUpperArm || part == RagdollPartId::RightUpperArm; }
// Free arms row to the sides, as of somebody who is losing balance.
float ArmSpread(RagdollPartId part) {
  // A factor on the struggle's reach: at 20° the left arm is held 12° to one side and the right
  // 12° to the other. As reach fades, so does the spread.
  return part == RagdollPartId::LeftUpperArm ? 0.6f : part == RagdollPartId::RightUpperArm ? -0.6f : 0.0f;
}

// 0..1 of its strength, so long after the bind. It tires, but never gives up.
float StrengthAfter(float seconds) { return Lerp(1, 0.25f, seconds / 4); }

// Tremble and convulsion: parts turn to and fro about their length, and nod a little.
void Shake(Rigidbody& body, float turn, float nod) {
  const Quat rotation = body.Rotation();
  // Given as an acceleration, so light and heavy parts shake alike.
  body.AddTorque(rotation * Along * turn + rotation * Across * (0.6f * nod), Push::Acceleration);
}
}  // namespace

// Per row: part, axis in its parent's frame, whether it is the head, share of the reach, phase
// offset. The random phases and paces are stored by row, and the head must stay first: Shiver and
// SitUp take their phase from row 0.
const std::array<StrugglePartSpec, 7> BoundMotion::StruggleParts{{
    {PartId::Head, Along, true, 1, 0},
    {PartId::LeftLowerLeg, Across, false, 1, 0},
    {PartId::RightLowerLeg, Across, false, 1, Pi},
    {PartId::LeftFoot, Across, false, 0.6f, 0},
    {PartId::RightFoot, Across, false, 0.6f, Pi},
    {PartId::LeftUpperArm, Across, false, 1, 0},
    {PartId::RightUpperArm, Across, false, 1, Pi},
}};

// Flail relies on this order. Row 3 must be a thigh, as its phase is the common seed for both
// caught thighs, and the arms must sit in neighboring rows, as odd and even decide which way each
// one tugs.
const std::array<StrugglePartSpec, 7> BoundMotion::FlailParts{{
    {PartId::Head, Along, true, 1, 0},
    {PartId::LeftUpperArm, Across, false, 1, 0},
    {PartId::RightUpperArm, Across, false, 1, Pi},
    {PartId::LeftUpperLeg, Across, false, 1, Pi},
    {PartId::RightUpperLeg, Across, false, 1, 0},
    {PartId::LeftLowerLeg, Across, false, 0.6f, Pi / 2},
    {PartId::RightLowerLeg, Across, false, 0.6f, 3 * Pi / 2},
}};

// Brings a row's local axis into the world. Without a living parent body it falls back to a
// default Quat.
Quat BoundMotion::ParentRotation(PartId part) const {
  const RagdollPart* parent = PartOf(part).parent;
  return parent && parent->body ? parent->body->Rotation() : Quat();
}

// ---- Tremble and convulsion --------------------------------------------------------------------

void BoundMotion::Tremble(float dt) {
  Rigidbody* head = PartOf(PartId::Head).body.get();
  if (settings_.bindHeadVibrationTorque <= 0 || !head) return;
  bindVibrationTime_ += dt;
  const float angle = 2 * Pi * settings_.bindHeadVibrationFrequencyHz * bindVibrationTime_;
  // The nod runs 1.3 times as fast as the turn and starts 1.1 rad ahead, so the two don't peak
  // together every time.
  Shake(*head, settings_.bindHeadVibrationTorque * std::sin(angle),
        settings_.bindHeadVibrationTorque * std::sin(1.1f + 1.3f * angle));
}

// Moves the target of the head's muscle instead of applying torque. It shares its clock with
// Tremble, so running both in one step would advance that clock twice. Phase and pace are those
// that StartStruggle drew for the head.
void BoundMotion::Shiver(float dt) {
  constexpr float frequencyHz = 8, degrees = 5;
  bindVibrationTime_ += dt;
  const float wave = std::sin(strugglePhases_[0] + 2 * Pi * frequencyHz * struggleFreqMul_[0] * bindVibrationTime_);
  controller_->TurnPartTarget(PartId::Head, AngleAxis(wave * degrees, ParentRotation(PartId::Head) * Along));
}

void BoundMotion::StartConvulsion(float duration, float frequencyHz, float torque) {
  // Such a call leaves a convulsion that is still running as it is; any other replaces it and
  // starts from the beginning.
  if (duration <= 0 || torque <= 0) return;
  zapConvulsionDuration_ = duration;
  zapConvulsionFrequencyHz_ = frequencyHz;
  zapConvulsionTorque_ = torque;
  zapConvulsionElapsed_ = 0;
}

void BoundMotion::Convulse(float dt) {
  zapConvulsionElapsed_ += dt;
  // Time moves on before this check, so the step in which the convulsion ends pushes nothing more.
  if (!ZapConvulsionMath::Active(zapConvulsionElapsed_, zapConvulsionDuration_)) {
    zapConvulsionDuration_ = 0;
    return;
  }
  const float strength =
      ZapConvulsionMath::Envelope01(zapConvulsionElapsed_, zapConvulsionDuration_) * zapConvulsionTorque_;
  float phase = 0;
  for (const PartId part : PersonBones::CoreParts) {
    if (Rigidbody* body = PartOf(part).body.get()) {
      Shake(*body, strength * ZapConvulsionMath::Torque01(zapConvulsionElapsed_, zapConvulsionFrequencyHz_, phase),
            strength *
                ZapConvulsionMath::Torque01(zapConvulsionElapsed_, 1.3f * zapConvulsionFrequencyHz_, phase + 1.1f));
    }
    // Also counted for a part without a body, so that the parts after it keep their phases.
    phase += ZapPhaseStep;
  }
}

// ---- Struggle and glare ------------------------------------------------------------------------

void BoundMotion::StartStruggle() {
  struggleTime_ = 0;
  for (std::size_t i = 0; i < StruggleParts.size(); ++i) {
    strugglePhases_[i] = Random::Range(0.0f, 2 * Pi);
    struggleFreqMul_[i] = Random::Jittered(1, settings_.struggleFreqJitter);
  }
  sitUpPhase_ = strugglePhases_[0];
}

void BoundMotion::Struggle(float dt, const Shares& free) {
  struggleTime_ += dt;
  // Two fades multiply: tiring, and a linear one to zero if a decay time is set. With a decay time
  // of 8 s, after 2 s that is 0.625 × 0.75, about 0.47.
  const float strength =
      StrengthAfter(struggleTime_) *
      (settings_.struggleDecayTime > 0 ? Clamp01(1 - struggleTime_ / settings_.struggleDecayTime) : 1);
  // Large bodies swing slower: a scale of 4 halves the pace.
  const float pace = 2 * Pi * settings_.struggleFrequencyHz / std::sqrt(BindScale());
  for (std::size_t i = 0; i < StruggleParts.size(); ++i) {
    const StrugglePartSpec& spec = StruggleParts[i];
    const float widest = spec.isHead      ? settings_.struggleHeadAmplitudeDeg
                         : IsArm(spec.id) ? settings_.struggleArmAmplitudeDeg
                                          : settings_.struggleLegAmplitudeDeg;
    const float reach = spec.ampScale * widest * free[static_cast<std::size_t>(spec.id)] * strength;
    if (!settings_.enableStruggle || reach <= 0.01f) {
      // Puts the target back instead of leaving the last swing's turn in place.
      controller_->TurnPartTarget(spec.id, Quat());
      continue;
    }
    const Quat parent = ParentRotation(spec.id);
    const float angle =
        reach * std::sin(spec.phaseOffset + strugglePhases_[i] + pace * struggleFreqMul_[i] * struggleTime_);
    // The right factor acts first: the steady spread of the arms, then the swing. For parts other
    // than the upper arms the spread is zero.
    controller_->TurnPartTarget(
        spec.id, AngleAxis(angle, parent * spec.localAxis) * AngleAxis(ArmSpread(spec.id) * reach, parent * Ahead));
  }
}

// Whoever lies lifts its chest again and again, to see who did that: it sits up, or arches its back. Each time pushes
// it a little way over the floor, so the tired do it slowly.
void BoundMotion::SitUp(float dt, float lying) {
  const Rigidbody* chest = PartOf(PartId::Torso).body.get();
  if (settings_.struggleSitUpDeg <= 0 || !chest || lying == 0)
    return controller_->TurnPartTarget(PartId::Torso, Quat());
  const float frequencyHz = 0.8f / std::sqrt(BindScale()) * StrengthAfter(struggleTime_);
  // Summed step by step because the frequency falls with tiredness. Frequency times total time
  // would slow down too much and, at normal size, run backward after about 2.7 s.
  sitUpPhase_ += 2 * Pi * frequencyHz * dt;
  // The offset and the smooth step flatten the wave: the chest rests for about a third of each
  // cycle, and stays fully lifted for another third.
  const float effort = lying * SmoothStep01(0.5f + std::sin(sitUpPhase_));
  // The cosine between the chest's Ahead and straight down, from 1 to -1. Its sign reverses the
  // turn between back and belly, and for somebody on their side hardly anything is left of it.
  const float facesUp = -(chest->Rotation() * Ahead).y;
  controller_->TurnPartTarget(
      PartId::Torso, AngleAxis(facesUp * effort * settings_.struggleSitUpDeg, ParentRotation(PartId::Torso) * Across));
}

void BoundMotion::Glare(const Shares& free) {
  const Camera* camera = Camera::Main();
  // Without a camera the head keeps whatever target it had.
  if (!camera) return;
  const float share = free[static_cast<std::size_t>(PartId::Head)];
  if (share <= 0.01f) return controller_->TurnPartTarget(PartId::Head, Quat());
  // The free share narrows the angle: half free with a limit of 60° leaves 30°.
  controller_->SetPartLookAt(PartId::Head, camera->Owner().Position(), settings_.glareGazeAxis,
                             share * settings_.glareHeadMaxAngleDeg);
}

// ---- In a rope over head and legs --------------------------------------------------------------

void BoundMotion::StartFlail(bool freeArms) {
  flailTime_ = 0;
  isFlailing_ = true;
  for (std::size_t i = 0; i < FlailParts.size(); ++i) {
    flailPhases_[i] = Random::Range(0.0f, 2 * Pi);
    flailFreqMul_[i] = Random::Jittered(1, settings_.struggleFreqJitter);
  }
  // The arm phases are drawn anew only for free arms. Caught arms also read the third one, but for
  // them any value does, since it only decides which arm tugs which way.
  flailFreeArms_ = freeArms;
  if (flailFreeArms_)
    for (float& phase : flailArmPhases_) phase = Random::Range(0.0f, 2 * Pi);
}

void BoundMotion::EndFlail() {
  isFlailing_ = false;
  // The flag above is cleared even when there are no parts left whose targets could be put back.
  if (!HasParts()) return;
  for (const StrugglePartSpec& spec : FlailParts) controller_->TurnPartTarget(spec.id, Quat());
}

void BoundMotion::Rest() {
  // The torso is in neither table, because SitUp turns it, so it needs its own reset.
  controller_->TurnPartTarget(PartId::Torso, Quat());
  for (const auto* parts : {&StruggleParts, &FlailParts})
    for (const StrugglePartSpec& spec : *parts) controller_->TurnPartTarget(spec.id, Quat());
}

void BoundMotion::Flail(float dt) {
  flailTime_ += dt;
  const float slowness = std::sqrt(BindScale()), frequency = settings_.struggleFrequencyHz / slowness,
              strength = StrengthAfter(flailTime_);
  for (std::size_t i = 0; i < FlailParts.size(); ++i) {
    const StrugglePartSpec& spec = FlailParts[i];
    const Quat parent = ParentRotation(spec.id);
    const float phase = spec.phaseOffset + flailPhases_[i];
    const bool isArm = IsArm(spec.id);
    // Being caught comes first: a caught arm tugs at the rope even if the flail was started with
    // free arms.
    if (IsCaught(static_cast<int>(spec.id))) {
      // Both thighs tug as one, two arms against each other.
      const float seed = isArm ? flailPhases_[i] : flailPhases_[3];
      // The arms are rows 1 and 2, so exactly one of them gets -1. With a phase of 0.4, row 1
      // gives 1.4 and so -1, row 2 gives 2.4 - 2 = 0.4 and so 1.
      const float sense = isArm && std::fmod(flailArmPhases_[2] + static_cast<float>(i), 2.0f) >= 1 ? -1 : 1;
      const float reach = isArm ? settings_.verticalLoopCaughtArmDeg : settings_.verticalLoopCaughtThighDeg;
      // Dividing the time stretches the whole tug: at a scale of 4 a cycle of 0.85 s lasts 1.7 s.
      const float angle = sense * strength * reach * VerticalLoopTug(flailTime_ / std::max(slowness, 0.001f), seed);
      controller_->TurnPartTarget(spec.id, AngleAxis(angle, parent * spec.localAxis));
    } else if (isArm && flailFreeArms_) {
      const Vec2 angles = VerticalLoopFreeArmAngles(
          flailTime_, frequency * flailFreqMul_[i], strength * settings_.verticalLoopTangleArmDeg, phase,
          spec.phaseOffset + flailArmPhases_[0], spec.phaseOffset + flailArmPhases_[1]);
      controller_->TurnPartTarget(spec.id, AngleAxis(angles.x, parent * Across) * AngleAxis(angles.y, parent * Ahead));
    } else {
      const float reach = spec.isHead ? settings_.struggleHeadAmplitudeDeg
                          : isArm     ? settings_.verticalLoopFlailArmDeg
                                      : settings_.verticalLoopFlailLegDeg;
      const float angle =
          strength * spec.ampScale * reach * std::sin(phase + 2 * Pi * frequency * flailFreqMul_[i] * flailTime_);
      controller_->TurnPartTarget(spec.id, AngleAxis(angle, parent * spec.localAxis));
    }
  }
}

void BoundMotion::SetCaught(bool leftArm, bool rightArm, bool thighs) {
  caughtLeftArm_ = leftArm;
  caughtRightArm_ = rightArm;
  caughtThighs_ = thighs;
}

// Both thighs share one flag. Head and lower legs can't be caught and go on flailing.
bool BoundMotion::IsCaught(int part) const {
  switch (static_cast<PartId>(part)) {
    case PartId::LeftUpperArm:
      return caughtLeftArm_;
    case PartId::RightUpperArm:
      return caughtRightArm_;
    case PartId::LeftUpperLeg:
    case PartId::RightUpperLeg:
      return caughtThighs_;
    default:
      return false;
  }
}

// Strength of a tug from 0 to 1 at time t: a wait of varying length, a growing pull, a quick
// release. It keeps no state; the same seed and time give the same tug, which is how two parts
// with one seed pull together.
float BoundMotion::VerticalLoopTug(float t, float seed) {
  constexpr float Cycle = 0.85f, LongestWait = 0.35f, Pull = 0.35f, Release = 0.1f;  // s
  constexpr float Tremble = 2 * Pi * 9;                                              // rad/s
  if (t <= 0) return 0;
  const float cycle = std::floor(t / Cycle);
  // Even after the longest wait, pull and release end at 0.35 + 0.35 + 0.1 = 0.8 s, before the
  // next cycle begins, so no tug is cut off.
  const float passed = t - Cycle * cycle - LongestWait * Sim::VerticalLoopTanglePlan::Hash01(seed, cycle);
  // The half step gives a second hash for the same cycle, so that strength isn't tied to the wait.
  const float strength = 0.7f + 0.3f * Clamp01(Sim::VerticalLoopTanglePlan::Hash01(seed, cycle + 0.5f));
  if (passed < 0 || passed >= Pull + Release) return 0;
  if (passed >= Pull) {
    // Squared, so the pull drops fast at first: halfway through the release a quarter is left.
    const float left = 1 - (passed - Pull) / Release;
    return left * left * strength;
  }
  const float share = passed / Pull;
  // Grows with the square of time: halfway through the pull it has a quarter of its strength. The
  // clamp is for the tremble, which could lift a full pull to 1.08.
  return Clamp01((1 + 0.08f * std::sin(Tremble * passed)) * share * share * strength);
}

// Waves of unrelated periods under a slow swell: no two strokes are alike.
Vec2 BoundMotion::VerticalLoopFreeArmAngles(float t, float freq, float amp, float swingPhase, float openPhase,
                                            float envPhase) {
  const float wave = 2 * Pi * freq * t;
  // The swell keeps the reach between half of amp and all of it.
  const float reach = amp * (0.75f + 0.25f * std::sin(envPhase + 0.23f * wave));
  const float swing = 0.65f * std::sin(wave + swingPhase) + 0.35f * std::sin(openPhase + 1.73f * wave + swingPhase);
  const float open = 0.6f * std::sin(openPhase + 0.71f * wave) + 0.4f * std::sin(envPhase + 2.31f * wave + openPhase);
  // The weights in each sum add up to 1, so the swing stays within ±amp and the opening within
  // ±0.6 amp.
  return {reach * swing, 0.6f * reach * open};
}

}  // namespace Doduva::Bola
