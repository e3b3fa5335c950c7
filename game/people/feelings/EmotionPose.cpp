#include "game/people/feelings/EmotionPose.h"

#include "game/people/feelings/EnemyEmotionController.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva::Emotion {

namespace {
// Nobody covers its face with a wedding cake.
bool HasFullHands(const EnemyEmotionController& owner) {
  using enum Bola::HeldItemKind;
  return (static_cast<int>(owner.HeldItems()) &
          (static_cast<int>(Barbell) | static_cast<int>(Cargo) | static_cast<int>(Rifle))) != 0;
}
}  // namespace

bool EmotionPose::Take(const EnemyEmotionController& owner, int poseIndex) {
  auto* walker = owner.Owner().Get<ActiveRagdoll::RagdollWalker>();
  if (!walker || (!walker_ && walker->IsMoveLocked())) return false;  // a gimmick's, whose fear shows in his face alone
  if (walker->PreserveIdleMotion() || owner.IsForbidden(EmotionBehaviourKind::Stance) || HasFullHands(owner))
    return false;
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
  walker->SetStunPoseAnimatorSpeed(0);  // its walker keeps the pose; this stops the dance
}

}  // namespace Doduva::Emotion
