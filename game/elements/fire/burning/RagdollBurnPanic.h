// Somebody whom a fire has reached stamps on the spot, hands up, trembling and screaming.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/bound/ConvulsionScreamLoop.h"
#include "game/people/face/choice/FaceEmotionTags.h"
#include "game/people/face/reactions/DamageFace.h"
#include "game/people/moves/PoseIndex.h"

namespace Doduva::ActiveRagdoll {
class RagdollWalker;
}

namespace Doduva::Bola {

class BolaElementDefinition;
class RagdollBindable;

class RagdollBurnPanic : public Component {
 public:
  static constexpr bool Single = true;
  static constexpr ActiveRagdoll::PoseIndex StompPoseIndex = "PanicStamp";

  // Or longer, while it lasts; false when they don't: bound, or busy with what they never leave off.
  bool Play(const std::shared_ptr<BolaElementDefinition>& element, float seconds, int eventId);
  void Clear();
  void SetKeepAfterBound(bool keep);  // a rope is the end of it unless this is set while it lasts
  bool IsPlaying() const { return playing_; }
  bool KeepsAfterBound() const { return keepAfterBound_; }
  float Remaining() const { return remaining_; }  // s

  static bool ShouldPlayStomp(bool hasController, bool hasWalker, bool preserveIdleMotion, bool isBound, int poseIndex,
                              int poseCount);

  void OnCreate() override;
  void OnFrame() override;
  void OnDisable() override { Clear(); }

 private:
  Ref<RagdollBindable> bindable_;
  Ref<ActiveRagdoll::RagdollWalker> walker_;
  ConvulsionScreamLoop scream_;
  DamageFace face_{FaceEmotionTags::DamageFire};
  bool playing_ = false, keepAfterBound_ = false;
  float remaining_ = 0;  // s
};

}  // namespace Doduva::Bola
