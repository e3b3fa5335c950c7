// Somebody who runs on a treadmill. Once he is bound, or it has too much power, the belt sweeps him off his feet: he
// leaves it backwards, feet first, toward whoever looks on.
#pragma once

#include "engine/core/Event.h"
#include "game/gimmicks/gym/TreadmillBelt.h"

namespace Doduva {

class TreadmillRunner : public Component {
 public:
  static constexpr bool Single = true;

  Ref<TreadmillBelt> belt;
  float launchDelay = 0.05f;                       // s from the bind; longer, and he falls on his nose first
  float launchSpeedFactor = 2;                     // of the belt's speed,
  float minLaunchSpeed = 11, maxLaunchSpeed = 16;  // m/s, within these; more when the belt has more power
  float launchUpSpeed = 4.5f;
  float launchTumbleDegPerSec = 450;
  FIELDS(belt, launchDelay, launchSpeedFactor, minLaunchSpeed, maxLaunchSpeed, launchUpSpeed, launchTumbleDegPerSec)

  Event<> Launched;  // once

  bool HasLaunched() const { return launched_; }
  bool LaunchNow();             // false when he is bound, or has flown
  Vec3 LaunchVelocity() const;  // m/s

  // Level, unit: to the camera when he has his back to it.
  static Vec3 LaunchDirection(Vec3 back, Vec3 from, const SceneObject* camera);
  static float ResolveLaunchSpeed(float beltSpeed, float factor, float least, float most, float powerScale);

  void OnStart() override;

 private:
  void ApplyCadence();
  void Launch();

  bool launched_ = false;
};

}  // namespace Doduva
