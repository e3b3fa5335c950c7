/*
 * Decides what an electric hit does to the person. OnElementBindReaction first tries the launch
 * for a single target; if that is off or refused, it resolves a ZapStunPlan and Stun hands its
 * parts to the convulsion, tremble, skeleton, pose, hands, face and scream. OnFrame then runs down
 * the scream, the shock and the face, each with its own time.
 */
#include "game/elements/electric/RagdollZapReaction.h"

#include "engine/core/Time.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/electric/RagdollElectricSkeleton.h"
#include "game/elements/electric/RagdollZapHandsUp.h"
#include "game/elements/electric/RagdollZapLaunchSequence.h"
#include "game/elements/electric/RagdollZapPose.h"
#include "game/elements/electric/RagdollZapVibration.h"
#include "game/elements/electric/ZapTuning.h"
#include "game/levels/FeatureKeys.h"
#include "game/levels/Level.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva::Bola {

COMPONENT(RagdollZapReaction);

bool RagdollZapReaction::ResolveZapStunV2(const Level* level) { return level && level->zapStunV2Enabled; }

RagdollZapReaction::ZapStunPlan RagdollZapReaction::ResolveZapStun(const BolaElementDefinition& element, bool v2Enabled,
                                                                   bool handsUpEnabled) {
  // The defaults of the plan are the short twitch: 0.8 s at 18 Hz with a torque of 12, and none of
  // the extras.
  if (!v2Enabled) return {};
  // Filled by position, so this must follow the order of the fields; the four true values are
  // vibration, pose, scream and face.
  return {element.zap.convulsionDuration,
          element.zap.convulsionFrequencyHz,
          element.zap.convulsionTorque,
          true,
          true,
          true,
          true,
          handsUpEnabled};
}

void RagdollZapReaction::OnElementBindReaction(const std::shared_ptr<BolaElementDefinition>& element, Vec3) {
  // TakeEvent stands last, so it is not asked when the element or the person rules the reaction
  // out anyway.
  if (!element || !element->zap.convulsionEnabled || !Owner().Get<RagdollBindable>() || !TakeEvent()) return;
  const bool owesScream =
      CurrentEvent() > 0 && element->zap.convulsionScreamReplacesBindScream;  // kept silent at the hit
  if (element->zap.launchSequenceEnabled && IsSingleTarget() &&
      Owner().GetOrAdd<RagdollZapLaunchSequence>().Begin(element)) {
    // The scream has to cover the rise as well as the shock: with a shock of 1.5 s it lasts 2.3 s.
    constexpr float wayUp = 0.8f;  // s
    if (owesScream) Scream(element, wayUp + element->zap.shockDuration);
    return;
  }
  const auto* level = Owner().InParents<Level>(Search::IncludeInactive);
  ZapStunPlan plan =
      ResolveZapStun(*element, ResolveZapStunV2(level), FeatureKeys::IsOn(LevelFeatureKeys::ZapHandsUp, level));
  // A scream held back at the hit is still due here, even when the plan is the short twitch
  // without one.
  plan.scream = plan.scream || owesScream;
  Stun(element, plan);
}

void RagdollZapReaction::Stun(const std::shared_ptr<BolaElementDefinition>& element, const ZapStunPlan& plan) {
  SceneObject& person = Owner();
  // A shorter shock never cuts a longer one: with 1.2 s left, a new one of 0.8 s leaves 1.2 s.
  shockRemaining_ = std::max(shockRemaining_, plan.duration);
  person.Get<RagdollBindable>()->TriggerZapConvulsion(plan.duration, plan.frequencyHz, plan.torque);
  if (plan.vibration)
    person.GetOrAdd<RagdollZapVibration>().Play(plan.duration, element->zap.convulsionVibrationHz,
                                                element->zap.convulsionVibrationDeg, element->zap.convulsionArmRollDeg,
                                                element->zap.convulsionHipsJitterM);
  if (auto* skeleton = person.Get<RagdollElectricSkeleton>()) skeleton->Play(plan.duration);
  if (plan.pose) person.GetOrAdd<RagdollZapPose>().Play(plan.duration, plan.handsUp);
  if (plan.handsUp) person.GetOrAdd<RagdollZapHandsUp>().Play(plan.duration, CurrentEvent());
  if (plan.face) PlayShockedFace(plan.duration);
  if (plan.scream) Scream(element, plan.duration);
}

void RagdollZapReaction::Scream(const std::shared_ptr<BolaElementDefinition>& element, float seconds) {
  scream_.Begin(element, BolaElementDefinition::ResolveConvulsionScream, seconds, element->zap.convulsionScreamVolume,
                element->zap.convulsionScreamInterval, element->zap.convulsionScreamIntervalJitter,
                element->zap.convulsionScreamPitchJitter);
}

void RagdollZapReaction::PlayShockedFace(float seconds) {
  // At least 0.05 s, so that even a plan of no length shows the face for a moment.
  faceRemaining_ = std::max({faceRemaining_, seconds, 0.05f});
  face_.Show(Owner(), ExpressionType::Shocked, seconds, true);
}

void RagdollZapReaction::RestoreFace() {
  faceRemaining_ = 0;
  face_.End();
}

void RagdollZapReaction::OnFrame() {
  scream_.Tick(Time::Delta());
  shockRemaining_ = std::max(shockRemaining_ - Time::Delta(), 0.0f);
  // The scream and the shock have run on above, since neither depends on a face being shown.
  if (!face_.IsShown()) return;
  faceRemaining_ -= Time::Delta();
  if (faceRemaining_ <= 0) RestoreFace();
}

void RagdollZapReaction::OnDisable() {
  shockRemaining_ = 0;
  RestoreFace();
  scream_.Stop();
}

}  // namespace Doduva::Bola
