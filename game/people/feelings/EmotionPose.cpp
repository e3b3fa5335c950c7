#include "game/people/feelings/EmotionPose.h"

#include "game/people/feelings/EnemyEmotionController.h"
#include "game/people/walk/RagdollWalker.h"

namespace Doduva::Emotion {

bool EmotionPose::Take(const EnemyEmotionController& owner, int poseIndex) {
  auto* walker = owner.Owner().Get<ActiveRagdoll::RagdollWalker>();
  if (!walker || walker->PreserveIdleMotion() || owner.IsForbidden(EmotionBehaviourKind::Stance)) return false;
  walker_ = walker;
  walker->Hold(behaviour_, {.alert = true, .pose = poseIndex < walker->PoseCount() ? poseIndex : -1});
  walker->SetEmotionFaceCamera(true);
  return true;
}

void EmotionPose::Release(IEmotionReactionBehaviour::End end) {
  const Ref<ActiveRagdoll::RagdollWalker> walker = std::exchange(walker_, nullptr);
  if (!walker) return;
  walker->SetEmotionFaceCamera(false);
  if (end == IEmotionReactionBehaviour::End::Over) return walker->LetGo(behaviour_);
  walker->SetKeepStunPoseAfterBind(true);
  walker->SetStunPoseAnimatorSpeed(0);
}

}  // namespace Doduva::Emotion
