// Holds somebody in a stiff pose while a shock lasts, or with both hands up: then everybody takes another one.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/moves/PoseIndex.h"

namespace Doduva::ActiveRagdoll {
class RagdollWalker;
}

namespace Doduva::Bola {

class RagdollBindable;

class RagdollZapPose : public Component {
 public:
  static constexpr bool Single = true;
  static constexpr ActiveRagdoll::PoseIndex ZapPoseIndex = "Zapped";

  bool Play(float seconds, bool handsUp);  // or longer, while it is held; false when they don't take it
  void ClearPose();

  static bool ShouldPlayZapPose(bool hasWalker, bool preserveIdleMotion, bool allowZapPoseOverride, bool isBound,
                                int poseIndex, int poseCount) {
    return hasWalker && (!preserveIdleMotion || allowZapPoseOverride) && !isBound && poseIndex >= 0 &&
           poseIndex < poseCount;
  }
  static int ResolvePoseIndex(bool handsUp, const std::vector<int>* handsUpPoseIndices, int poseCount, int pick);
  static int PeekHandsUpPick();  // whose turn it is in the list

  void OnCreate() override;
  void OnFrame() override;
  void OnDisable() override { ClearPose(); }

 private:
  Ref<RagdollBindable> bindable_;
  Ref<ActiveRagdoll::RagdollWalker> walker_;
  bool posed_ = false;
  float remaining_ = 0;  // s
};

}  // namespace Doduva::Bola
