#include "game/people/feelings/EmotionPose.h"

#include "game/people/feelings/EnemyEmotionController.h"
#include "game/people/walk/RagdollWalker.h"

namespace Doduva::Emotion {

bool EmotionPose::Take(const EnemyEmotionController& owner, int poseIndex) {
  auto* walker = owner.Owner().Get<ActiveRagdoll::RagdollWalker>();
  if (!walker || walker->PreserveIdleMotion() || owner.IsForbidden(EmotionBehaviourKind::Stance)) return false;
  walker_ = walker;
  stanceBefore_ = walker->EmotionAlertStance();
  walker->SetEmotionMoveLock(true);
  walker->SetEmotionAlertStance(true);
  walker->SetEmotionFaceCamera(true);
  if (poseIndex >= 0 && poseIndex < walker->PoseCount()) walker->SetEmotionPoseIndex(poseIndex);
  return true;
}

void EmotionPose::Release(IEmotionReactionBehaviour::End end) {
  const Ref<ActiveRagdoll::RagdollWalker> walker = std::exchange(walker_, nullptr);
  if (!walker) return;
  walker->SetEmotionFaceCamera(false);
  if (end == IEmotionReactionBehaviour::End::Bound) {
    walker->SetKeepStunPoseAfterBind(true);
    walker->SetStunPoseAnimatorSpeed(0);
    return;
  }
  walker->ClearEmotionPoseIndex();
  walker->SetEmotionAlertStance(stanceBefore_);
  walker->SetEmotionMoveLock(false);
}

}  // namespace Doduva::Emotion
