// A penalty. Once the keeper is bound the shooter scores and dances; once the shooter is, the keeper dances. The level
// waits for the end of it, and whoever performs can be bound meanwhile.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/levels/clear/ILevelCompleteGate.h"
#include "game/people/moves/PoseIndex.h"

namespace Engine {
class AudioClip;
}
namespace Doduva::Bola {
class IBindable;
class RagdollBindable;
}  // namespace Doduva::Bola

namespace Doduva {

class SoccerDirector : public Component, public Bola::ILevelCompleteGate {
 public:
  using Person = Bola::RagdollBindable;
  static constexpr bool Single = true;
  static constexpr int Order = -10;

  Ref<Person> keeperRoot, shooterRoot;
  Ref<Rigidbody> ballBody;      // kinematic until the shot
  Ref<SceneObject> goalTarget;  // where it flies, in the goal
  Ref<SceneObject> goalConfettiPrefab;
  float goalConfettiScale = 1;
  float beatSeconds = 0.45f;  // that one sees who has been bound
  ActiveRagdoll::PoseIndex kickPoseIndex = "Kick";
  float kickContactDelaySeconds = 0.57f;  // from the kick's start until the foot meets the ball,
  float kickClipLengthSeconds = 1.3f;     // and until its end
  float ballFlightSeconds = 0.9f;
  float ballSpinRadPerSec = 30;
  // One of them by chance
  std::vector<ActiveRagdoll::PoseIndex> dancePoseIndices{"DanceTaunt", "DanceDisco", "DanceChicken", "DanceCheer"};
  std::vector<std::shared_ptr<AudioClip>> kickSe, goalSe;
  float gateTimeoutSeconds = 12;
  FIELDS(keeperRoot, shooterRoot, ballBody, goalTarget, goalConfettiPrefab, goalConfettiScale, beatSeconds,
         kickPoseIndex, kickContactDelaySeconds, kickClipLengthSeconds, ballFlightSeconds, ballSpinRadPerSec,
         dancePoseIndices, kickSe, goalSe, gateTimeoutSeconds)

  bool HasShot() const { return hasShot_; }
  bool IsGateOpen() const override { return !performer_ || isDone_; }
  float GateTimeoutSeconds() const override { return gateTimeoutSeconds; }

  void OnStart() override;

 private:
  void HandleOut(Bola::IBindable& person);
  bool HasToStop();
  Routine Shoot();
  Routine Celebrate();
  bool Kick();
  void Dance();
  void LaunchBall();
  Routine Score();

  Ref<Person> performer_;  // once one of them is bound
  bool isDone_ = false, hasShot_ = false;
};

}  // namespace Doduva
