/*
 * Sets the speed of a jumper's clip once so that it lasts one turn of the rope, then compares the
 * two phases in each frame and restarts the clip at the right place when they have drifted apart.
 */
#include "game/gimmicks/shows/JumpRopeJumpSyncer.h"

#include "engine/animation/Animator.h"
#include "engine/core/Log.h"
#include "game/gimmicks/shows/JumpRopeMath.h"
#include "game/gimmicks/shows/JumpRopeSpinner.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva {

COMPONENT(JumpRopeJumpSyncer);

void JumpRopeJumpSyncer::OnStart() {
  if (!spinner)
    return Log::Error(
        fmt::format("[JumpRopeJumpSyncer] {}: spinner が未配線。ジャンプが縄と同期しない。", Owner().Name()), this);
  const SceneObject* twin = Owner().Get<ActiveRagdoll::ActiveRagdollController>()->TargetRoot();
  animator_ = twin ? twin->InChildren<Animator>() : nullptr;
  const auto clip = animator_ && animator_->Controller() ? animator_->Controller()->ClipNamed(idleStateName) : nullptr;
  if (!clip)
    return Log::Error(fmt::format("[JumpRopeJumpSyncer] {}: アニメツインの Animator が見つからない", Owner().Name()),
                      this);
  // A clip of 1.2 s and a period of 0.6 s give a speed of 2; the lower bound prevents a division
  // by zero.
  Owner().Get<ActiveRagdoll::RagdollWalker>()->Hold(
      *this, {.lock = false, .speed = clip->length / std::max(spinner->period, 0.05f)});
}

// Whoever was startled finds back into step.
void JumpRopeJumpSyncer::OnFrame() {
  constexpr float outOfStep = 0.04f;
  const auto* person = Owner().Get<Bola::RagdollBindable>();
  if (!animator_ || !spinner || !spinner->IsSpinning() || (person && person->IsCaught()) ||
      animator_->StateName() != idleStateName)
    return;
  const float phase = JumpRopeMath::JumperPhase(spinner->Phase01(), ropeBottomPhase01, clipAirborne01);
  // The shorter way round the circle, signed: 0.99 against 0.02 is -0.03, not 0.97, and so still
  // in step.
  const float ahead = Repeat(animator_->NormalizedTime() - phase + 0.5f, 1) - 0.5f;
  if (std::abs(ahead) > outOfStep) animator_->Restart(phase);
}

}  // namespace Doduva
