/*
 * Runs the panic of a person who isn't bound as one timed state over several helpers: the walker's
 * pose, the face, the trembling, the raised hands and the scream. Play starts it or makes it
 * longer, OnFrame counts it down, and Clear undoes it when the time is up, a rope binds them or
 * the component is disabled. The playing flag guards all of these, so Clear can be called at any
 * time.
 */
#include "game/elements/fire/burning/RagdollBurnPanic.h"

#include "engine/core/Time.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/electric/RagdollZapHandsUp.h"
#include "game/elements/electric/RagdollZapVibration.h"
#include "game/elements/electric/ZapVibrationRandomMath.h"
#include "game/elements/fire/BurnTuning.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva::Bola {

COMPONENT(RagdollBurnPanic);

void RagdollBurnPanic::OnCreate() {
  bindable_ = Owner().Get<RagdollBindable>();
  walker_ = Owner().Get<ActiveRagdoll::RagdollWalker>();
}

bool RagdollBurnPanic::ShouldPlayStomp(bool hasController, bool hasWalker, bool preserveIdleMotion, bool isBound,
                                       int poseIndex, int poseCount) {
  // The index must lie within the walker's poses: with 8 of them, 7 is the last to pass.
  return poseIndex >= 0 && poseIndex < poseCount &&
         RagdollZapHandsUp::ShouldPlayHandsUp(hasController, hasWalker, preserveIdleMotion, isBound);
}

bool RagdollBurnPanic::Play(const std::shared_ptr<BolaElementDefinition>& element, float seconds, int eventId) {
  const bool hasBody = Owner().Get<ActiveRagdoll::ActiveRagdollController>() != nullptr;
  // The walker is tested before it is asked for its poses, so the call can pass true for it.
  if (!element || !walker_ ||
      !ShouldPlayStomp(hasBody, true, walker_->PreserveIdleMotion(), bindable_ && bindable_->IsBound(), StompPoseIndex,
                       walker_->PoseCount()))
    return false;
  const float requested = std::max(seconds, 0.05f);
  // A new call can lengthen the panic but not shorten it: with 3 s left, 1 s changes nothing and 5
  // s makes it 5.
  remaining_ = std::max(remaining_, requested);
  // Pose, speed and face are set at the start only; the trembling, hands and scream are asked for
  // again with every call.
  if (!std::exchange(playing_, true)) {
    walker_->Hold(*this, {.alert = true, .pose = StompPoseIndex});
    walker_->SetStunPoseAnimatorSpeed(element->burn.burnPanicPoseSpeed);
    face_.Show(Owner(), element->burn.burnPanicFaceExpression, seconds, true);
  }
  if (element->burn.burnPanicVibrationDeg > 0)
    Owner().GetOrAdd<RagdollZapVibration>().Play(
        requested, element->burn.burnPanicVibrationHz, element->burn.burnPanicVibrationDeg,
        ZapVibrationRandomMath::DefaultArmRollDeg, ZapVibrationRandomMath::DefaultHipsJitterM);
  Owner().GetOrAdd<RagdollZapHandsUp>().Play(seconds, eventId);
  scream_.Begin(element, BolaElementDefinition::ResolveBurnPanicScream, seconds, element->burn.burnPanicScreamVolume,
                element->burn.burnPanicScreamInterval, element->burn.burnPanicScreamIntervalJitter,
                element->burn.burnPanicScreamPitchJitter);
  return true;
}

// Passed on to the walker and the hands as well, so that pose, hands and panic agree on whether a
// rope ends them.
void RagdollBurnPanic::SetKeepAfterBound(bool keep) {
  if (!playing_) return;
  keepAfterBound_ = keep;
  if (walker_) walker_->SetKeepStunPoseAfterBind(keep);
  if (auto* hands = Owner().Get<RagdollZapHandsUp>()) hands->SetKeepAfterBound(keep);
}

void RagdollBurnPanic::OnFrame() {
  if (!playing_) return;
  scream_.Tick(Time::Delta());
  remaining_ -= Time::Delta();
  // Being bound ends it at the next frame, however much time is left, unless it was told to keep
  // on.
  if (remaining_ <= 0 || (bindable_ && bindable_->IsBound() && !keepAfterBound_)) Clear();
}

void RagdollBurnPanic::Clear() {
  if (!playing_) return;
  // Has to come while playing_ is still true: SetKeepAfterBound returns at once otherwise, and the
  // walker and hands would go on keeping their pose after a bind.
  SetKeepAfterBound(false);
  playing_ = false;
  remaining_ = 0;
  scream_.Stop();
  face_.End();
  // The hands aren't lowered here; they were given their own seconds in Play.
  if (auto* vibration = Owner().Get<RagdollZapVibration>()) vibration->Stop();
  if (!walker_) return;
  walker_->ClearStunPoseAnimatorSpeed();
  walker_->LetGo(*this);
}

}  // namespace Doduva::Bola
