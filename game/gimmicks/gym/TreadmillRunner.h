// Somebody who runs on a treadmill. Once he is bound, or it has too much power, the belt sweeps him off his feet: he
// leaves it backwards, feet first, toward whoever looks on.
#pragma once

#include "engine/core/Event.h"
#include "game/gimmicks/gym/TreadmillBelt.h"
#include "game/levels/clear/ILevelCompleteGate.h"

namespace Doduva::Bola {
class BindCluster;
}

namespace Doduva {

enum class TreadmillLaunchAim : int {
  RunnerBack,   // where his back is
  TowardCamera  // if it is behind him
};

class TreadmillRunner : public Component, public Bola::ILevelCompleteGate {
 public:
  static constexpr bool Single = true;

  Ref<TreadmillBelt> belt;
  float launchDelay = 0.05f;                       // s from the bind; longer, and he falls on his nose first
  float launchSpeedFactor = 2;                     // of the belt's speed,
  float minLaunchSpeed = 11, maxLaunchSpeed = 16;  // m/s, within these; more when the belt has more power
  float launchUpSpeed = 4.5f;
  float launchTumbleDegPerSec = 450;
  TreadmillLaunchAim launchAim = TreadmillLaunchAim::RunnerBack;
  float settleDecel = 1.5f;      // m/s² along the ground, from the launch on: a bound body slides like a stick
  bool launchInCluster = true;   // off: who is bound with others stays with them
  float clusterLaunchScale = 1;  // of the speed along the ground, in a bundle
  float clusterTumbleScale = 0.5f;
  float clusterAnchorDragDuringFlight = 0.05f, clusterAnchorAngularDragDuringFlight = 0.05f;  // 1/s
  bool blockLevelCompleteUntilSettled = false;
  float restSpeed = 0.6f;         // m/s; slower for
  float restHold = 0.25f;         // s, and he has settled,
  float maxSettleSeconds = 1.6f;  // or after so long
  float gateTimeoutSeconds = 5;   // that the level waits for him at most
  FIELDS(belt, launchDelay, launchSpeedFactor, minLaunchSpeed, maxLaunchSpeed, launchUpSpeed, launchTumbleDegPerSec,
         launchAim, settleDecel, launchInCluster, clusterLaunchScale, clusterTumbleScale, clusterAnchorDragDuringFlight,
         clusterAnchorAngularDragDuringFlight, blockLevelCompleteUntilSettled, restSpeed, restHold, maxSettleSeconds,
         gateTimeoutSeconds)

  Event<> Launched;  // once

  bool HasLaunched() const { return launched_; }
  bool LaunchNow();             // false when he is bound, or has flown
  Vec3 LaunchVelocity() const;  // m/s

  // Level, unit: to the camera when he has his back to it.
  static Vec3 LaunchDirection(Vec3 back, Vec3 from, const SceneObject* camera);
  static float ResolveLaunchSpeed(float beltSpeed, float factor, float least, float most, float powerScale);

  bool IsGateOpen() const override { return !blockLevelCompleteUntilSettled || phase_ == Phase::Done; }
  float GateTimeoutSeconds() const override { return blockLevelCompleteUntilSettled ? gateTimeoutSeconds : 0; }

  void OnStart() override;
  void OnPhysicsStep() override;

 private:
  enum class Phase { Running, Flying, Done };

  void ApplyCadence();
  void HandleBound();
  void Launch();
  void TellLaunch(Vec3 velocity) const;

  Phase phase_ = Phase::Running;
  bool launched_ = false;
  float flownSeconds_ = 0, restSeconds_ = 0;
  Ref<Bola::BindCluster> bundle_;  // in which he flies
};

}  // namespace Doduva
