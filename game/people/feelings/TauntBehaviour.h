// Dances at the player after a throw that has missed. Once for every bola.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/feelings/EmotionPose.h"
#include "game/people/feelings/IEmotionReactionBehaviour.h"
#include "game/people/moves/PoseIndex.h"

namespace Doduva::Emotion {

class TauntBehaviour : public Component, public IEmotionReactionBehaviour {
 public:
  float tauntSeconds = 3;                                  // shorter than the 4 s in which it feels so grand
  std::vector<ActiveRagdoll::PoseIndex> dancePoseIndices;  // to choose from, never the same twice in a row
  ActiveRagdoll::PoseIndex dancePoseIndex = "DanceTaunt";  // without such a list
  FIELDS(tauntSeconds, dancePoseIndices, dancePoseIndex)

  EmotionBehaviourKind BehaviourKind() const override { return EmotionBehaviourKind::Taunt; }
  int Priority() const override { return 5; }
  bool CanEnter(const EmotionSnapshot& snapshot) const override;
  void Enter(EnemyEmotionController& owner) override;
  void Tick(const EmotionSnapshot& snapshot) override;
  bool IsDone() const override;
  void Exit(End end) override { pose_.Release(end); }

 private:
  int PickDancePoseIndex();

  Ref<EnemyEmotionController> owner_;
  EmotionPose pose_{*this};
  bool dances_ = false;  // else it only looks at the player
  float endTime_ = 0;
  float tauntedSurvivalAt_ = -Infinity;  // the escape that it has danced for
  int lastPickedPoseIndex_ = -1;
};

}  // namespace Doduva::Emotion
