// Backs off: runs part of the way back to where it came from, rather toward the middle of the picture than out of it,
// then spins round and faces the scene again. Once in its life; later frights make it cower.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/feelings/EmotionMath.h"
#include "game/people/feelings/IEmotionReactionBehaviour.h"

namespace Doduva::ActiveRagdoll {
class RagdollWalker;
}

namespace Doduva::Emotion {

class FleeBehaviour : public Component, public IEmotionReactionBehaviour {
 public:
  float returnRatio = 0.5f;          // of the way that it has come
  float inwardJitterDeg = 35;        // by which it errs at most toward the middle of the picture,
  float outwardJitterDeg = 5;        // and away from it
  float fleeDistance = 6;            // m at most,
  float minRetreatDistance = 1;      // and at least
  float speedMultiplier = 2;         // legs and all
  float arriveWithin = 0.8f;         // m
  float retreatTurnSpeedDeg = 720;   // degrees/s; slower looks like sliding backwards
  float faceBackTurnSpeedDeg = 540;  // afterwards,
  float faceBackHoldSeconds = 0.6f;  // for so long
  float calmArousal = 0.35f;         // less excited it stops
  float maxGroundStepM = 0.2f;       // walkers keep their height, so it stays on its podium
  FIELDS(returnRatio, inwardJitterDeg, outwardJitterDeg, fleeDistance, minRetreatDistance, speedMultiplier,
         arriveWithin, retreatTurnSpeedDeg, faceBackTurnSpeedDeg, faceBackHoldSeconds, calmArousal, maxGroundStepM)

  EmotionBehaviourKind BehaviourKind() const override { return EmotionBehaviourKind::Flee; }
  int Priority() const override { return 20; }
  bool CanEnter(const EmotionSnapshot& snapshot) const override;
  void Enter(EnemyEmotionController& owner) override;
  void Tick(const EmotionSnapshot& snapshot) override;
  bool IsDone() const override;
  void Exit(End end) override;

  void OnStart() override { spawnPosition_ = Root().Position(); }

 private:
  bool IsTooLate() const;  // for a bola that is nearly here
  bool StandsOnFloor() const;
  const SceneObject& Root() const;  // what walks
  Vec3 SolveGroundedRetreatGoal(Vec3 self) const;
  bool IsGrounded(Vec3 point, std::optional<float> ownFloor) const;

  Ref<EnemyEmotionController> owner_;
  Ref<ActiveRagdoll::RagdollWalker> walker_;  // while it runs
  Ref<SceneObject> fleePoint_;
  Vec3 spawnPosition_{};
  bool arrived_ = false, retreatSpent_ = false;
};

}  // namespace Doduva::Emotion
