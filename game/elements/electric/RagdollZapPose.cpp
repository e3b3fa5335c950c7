/*
 * Has the walker hold a pose for the length of a shock and lets go when time runs out, the person
 * gets bound or the component is disabled. All instances share one running pick, which moves on
 * with each newly taken pose.
 */
#include "game/elements/electric/RagdollZapPose.h"

#include "engine/base/Random.h"
#include "engine/core/PerRun.h"
#include "engine/core/Time.h"
#include "game/RoundList.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva::Bola {

COMPONENT(RagdollZapPose);

namespace {
// −1 means not drawn yet: the first peek draws a random start, and Play peeks before it counts on.
PerRun<int> handsUpPick{-1};
}

int RagdollZapPose::PeekHandsUpPick() {
  if (*handsUpPick < 0) *handsUpPick = Random::Range(0, 1024);
  return *handsUpPick;
}

int RagdollZapPose::ResolvePoseIndex(bool handsUp, const std::vector<int>* handsUpPoseIndices, int poseCount,
                                     int pick) {
  if (!handsUp || !handsUpPoseIndices) return ZapPoseIndex;
  std::vector<int> known;
  // Entries the walker doesn't have are dropped first: with 10 poses, {5, 12, 7} becomes {5, 7}.
  // If RoundAt finds none, the plain zap pose is taken.
  std::copy_if(handsUpPoseIndices->begin(), handsUpPoseIndices->end(), std::back_inserter(known),
               [&](int pose) { return pose >= 0 && pose < poseCount; });
  const int* picked = RoundAt(known, pick);
  return picked ? *picked : int{ZapPoseIndex};
}

void RagdollZapPose::OnCreate() {
  bindable_ = Owner().Get<RagdollBindable>();
  walker_ = Owner().Get<ActiveRagdoll::RagdollWalker>();
}

bool RagdollZapPose::Play(float seconds, bool handsUp) {
  if (!walker_) return false;
  const int pose = ResolvePoseIndex(handsUp, walker_->ZapHandsUpPoseIndices(), walker_->PoseCount(), PeekHandsUpPick());
  if (!ShouldPlayZapPose(true, walker_->PreserveIdleMotion(), walker_->AllowZapPoseOverride(),
                         bindable_ && bindable_->IsBound(), pose, walker_->PoseCount()))
    return false;
  remaining_ = std::max({remaining_, seconds, 0.05f});
  // Already posed, a call can only lengthen the time; the pose and the pick stay as they are.
  if (std::exchange(posed_, true)) return true;
  ++*handsUpPick;
  walker_->Hold(*this, {.lock = false, .alert = true, .pose = pose});
  return true;
}

void RagdollZapPose::OnFrame() {
  if (!posed_) return;
  remaining_ -= Time::Delta();
  if (remaining_ <= 0 || (bindable_ && bindable_->IsBound())) ClearPose();
}

void RagdollZapPose::ClearPose() {
  if (!std::exchange(posed_, false)) return;
  remaining_ = 0;
  if (walker_) walker_->LetGo(*this);
}

}  // namespace Doduva::Bola
