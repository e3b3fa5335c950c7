// A dinosaur and people run round one circle, each of them at his own angle ahead of it. Whoever is bound gets eaten,
// one after the other, while the others stop to mock or to cower. Binding the dinosaur saves them all and ends the
// level.
//
// Each of the people has a RagdollWalker and a BoundEnemyDevour. The level's emotionReactionsMode is "FaceGazeOnly", or
// they would run away from their places.
#pragma once

#include <deque>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/animals/hunters/DinoRunner.h"
#include "game/levels/clear/ILevelCompleteGate.h"
#include "game/people/moves/PoseIndex.h"

namespace Engine {
class Collider;
}
namespace Doduva::ActiveRagdoll {
class RagdollWalker;
}
namespace Doduva::Bola {
class RagdollBindable;
}
namespace Doduva::Emotion {
class EnemyEmotionController;
}

namespace Doduva {

class DinoChaseDirector : public Component, public Bola::ILevelCompleteGate {
 public:
  static constexpr bool Single = true;

  Ref<DinoRunner> dino;           // the circle is its own
  Ref<SceneObject> dinoGazeBone;  // where the others look; a point above it unless set
  std::vector<Ref<SceneObject>> enemyRoots;
  std::vector<float> slotOffsetsDeg;  // of each, ahead of the dinosaur; 90 unless given

  // ---- They keep their places. Metres.
  float carrotLeadArcMeters = 1.5f;  // that they run after, further than they stop before it
  float carrotRadialGain = 1.5f;
  float carrotMaxOutward = 0.8f;
  float servoKp = 0.25f;  // of their speed, for each metre out of place
  float servoMinMultiplier = 0.6f, servoMaxMultiplier = 1.5f;

  // ---- While it eats
  ActiveRagdoll::PoseIndex tauntPoseFirstIndex = "DanceTaunt", cowerPoseIndex = "Cower";
  int tauntPoseCount = 8;  // from that one on
  float glanceRefreshSeconds = 0.25f, glanceHoldSeconds = 0.5f;
  float glanceMaxAngleDeg = 60;

  // ---- The end
  float forceCompleteDelaySeconds = 1.5f;  // from the dinosaur's bind
  float gateTimeoutSeconds = 18;           // three meals, with all that may delay them
  float devourWatchdogSeconds = 5;         // so long without a bite it gives the meal up; 0: never
  FIELDS(dino, dinoGazeBone, enemyRoots, slotOffsetsDeg, carrotLeadArcMeters, carrotRadialGain, carrotMaxOutward,
         servoKp, servoMinMultiplier, servoMaxMultiplier, tauntPoseFirstIndex, tauntPoseCount, cowerPoseIndex,
         glanceRefreshSeconds, glanceHoldSeconds, glanceMaxAngleDeg, forceCompleteDelaySeconds, gateTimeoutSeconds,
         devourWatchdogSeconds)

  bool IsGateOpen() const override;
  float GateTimeoutSeconds() const override { return gateTimeoutSeconds; }
  bool AllDevoured() const;

  static bool GateOpen(bool dinoIncapacitated, int pendingCount, bool allDevoured, DinoPhase phase);

  void OnStart() override;
  void OnFrame() override;

 private:
  struct EnemySlot {
    Ref<ActiveRagdoll::RagdollWalker> walker;
    Ref<Bola::RagdollBindable> person;
    Ref<BoundEnemyDevour> devour;
    Ref<Emotion::EnemyEmotionController> feelings;  // may be missing
    Ref<SceneObject> carrot;
    float offset = 0;  // radians
    int pose = 0;      // while somebody else is eaten
    bool IsFree() const;
  };
  void AddSlot(int index);
  int ReactionPose(int index, const Emotion::EnemyEmotionController* feelings) const;
  void PassThrough(Collider* other) const;  // it runs right through
  void Feed();
  void WatchMeal();
  void KeepPlaces();
  void KeepPlace(const EnemySlot& slot) const;
  void HoldSurvivors(bool react);
  void ReleaseSurvivors();
  void Gaze();
  void HandleBound(BoundEnemyDevour* devour);
  void HandleIncapacitated();

  std::vector<EnemySlot> slots_;
  std::deque<Ref<BoundEnemyDevour>> queue_;  // bound, and still to be eaten
  std::vector<Ref<Collider>> dinoColliders_;
  Ref<BoundEnemyDevour> served_;  // it is on its way to him
  float servedFor_ = 0;           // s
  float glanceTimer_ = 0;         // s
  bool survivorsHeld_ = false, survivorsReact_ = false, victoryDeclared_ = false;
};

}  // namespace Doduva
