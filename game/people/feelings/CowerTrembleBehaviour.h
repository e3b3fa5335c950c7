// Freezes with fear: crouches on the spot and trembles, with its eyes on the danger, then on the player. After a while
// it walks on, and doesn't do it again soon.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/feelings/EmotionPose.h"
#include "game/people/feelings/IEmotionReactionBehaviour.h"
#include "game/people/moves/PoseIndex.h"

namespace Doduva::ActiveRagdoll {
class ActiveRagdollController;
}
namespace Doduva::Bola {
class BolaView;
}

namespace Doduva::Emotion {

class CowerTrembleBehaviour : public Component, public IEmotionReactionBehaviour {
 public:
  float trembleHeadAmplitudeDeg = 5;
  float trembleFrequencyHz = 8;
  float torsoAmplitudeRatio = 0.35f;  // 0..1 of the head's
  ActiveRagdoll::PoseIndex cowerPoseIndex = "Cower";
  float calmArousal = 0.3f;  // less excited it gets up
  float maxCowerSeconds = 2;
  float cowerRefractorySeconds = 3;         // before it cowers again
  float trembleFadeInSec = 0.2f;            // as long at the end
  float trembleFadeOutArousalBand = 0.15f;  // above calmArousal the trembling fades
  float threatGlanceSeconds = 0.5f;         // that it looks to where the danger was, then at the player
  float lookRefreshSeconds = 0.25f;         // longer than a tick, and short enough not to outlast the cowering
  float facePlayerMaxAngleDeg = 55;         // the cowering head is turned away
  float bolaTrackMaxAngleDeg = 55;
  FIELDS(trembleHeadAmplitudeDeg, trembleFrequencyHz, torsoAmplitudeRatio, cowerPoseIndex, calmArousal, maxCowerSeconds,
         cowerRefractorySeconds, trembleFadeInSec, trembleFadeOutArousalBand, threatGlanceSeconds, lookRefreshSeconds,
         facePlayerMaxAngleDeg, bolaTrackMaxAngleDeg)

  EmotionBehaviourKind BehaviourKind() const override { return EmotionBehaviourKind::Cower; }
  int Priority() const override { return 10; }
  bool CanEnter(const EmotionSnapshot& snapshot) const override;
  void Enter(EnemyEmotionController& owner) override;
  void Tick(const EmotionSnapshot& /*snapshot*/) override { UpdateGaze(); }
  void LateApply() override;
  bool IsDone() const override;
  void Exit(End end) override;

 private:
  void UpdateGaze();
  bool TrackBola();
  bool LooksAtThreat();
  float TrembleStrength() const;  // 0..1

  Ref<EnemyEmotionController> owner_;
  Ref<ActiveRagdoll::ActiveRagdollController> body_;
  EmotionPose pose_{*this};
  float enterTime_ = 0, rearmAt_ = -Infinity;
  bool gazeAtThreat_ = false;
  Vec3 gazeThreatPoint_{};
  float gazeBeatFrom_ = -Infinity;                       // when the last danger came that it has looked at
  Ref<Bola::BolaView> trackingBola_, droppedTrackBola_;  // what it has lost sight of isn't looked for again
};

}  // namespace Doduva::Emotion
