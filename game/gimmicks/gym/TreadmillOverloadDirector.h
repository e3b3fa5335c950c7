// Between a generator and treadmills: passes on each of its stages once the current is there, and shakes them. At the
// last one the exhaust blows up, and everybody is thrown off and out of play.
#pragma once

#include <memory>
#include <vector>

#include "game/gimmicks/gym/TreadmillPowerLoad.h"
#include "game/gimmicks/power/CableSurge.h"

namespace Engine {
class AudioClip;
}

namespace Doduva {

class TreadmillOverloadDirector : public Component, public IPowerLoad {
 public:
  static constexpr bool Single = true;

  Ref<TreadmillPowerLoad> powerLoad;           // with a launchAllStage of 0
  Ref<CableSurge> surge;                       // runs along all of its cables
  std::vector<Ref<SceneObject>> shakeTargets;  // what is seen of the treadmills; not what one stands on
  float shakeSeconds = 0.5f, shakeHz = 24;
  std::vector<float> shakeDeg{0.6f, 0.9f, 1.3f};
  std::vector<float> shakeJitterM{0.004f, 0.006f, 0.01f};
  int explodeStage = 3;  // and the last; 0: none is
  Ref<SceneObject> explosionFxPrefab;
  float explosionFxScale = 0.5f;
  Ref<SceneObject> explosionAt;  // the exhaust
  std::shared_ptr<AudioClip> explosionSe;
  float explosionSeVolume = 1;
  float launchDelay = 0.35f;     // s at full speed before they fly
  float forfeitDelay = 1;        // s that they are seen to fly before they are out
  float forceCompleteAfter = 6;  // s later the level is over, whoever is left; 0: never
  FIELDS(powerLoad, surge, shakeTargets, shakeSeconds, shakeHz, shakeDeg, shakeJitterM, explodeStage, explosionFxPrefab,
         explosionFxScale, explosionAt, explosionSe, explosionSeVolume, launchDelay, forfeitDelay, forceCompleteAfter)

  int Stage() const override { return stage_; }
  void OnPower(int stage) override;
  bool AllowsTwoHits() const override { return true; }

  static float ShakeEnvelope(float elapsed, float duration);  // 1..0

  void OnStart() override;
  void OnFrame() override;
  void OnDisable() override { Shake(0); }

 private:
  bool IsLast(int stage) const { return explodeStage > 0 && stage >= explodeStage; }
  void Arrive(int stage);
  void Shake(float strength);  // 0..1
  Routine ThrowEverybodyOff();
  void Tell(const std::string& what) const;

  int stage_ = 0, arrived_ = 0;
  bool exploded_ = false, launched_ = false;
  float shakeStart_ = -1;  // s of game time; below 0: they stand still
  struct Rest {
    Vec3 position;
    Quat rotation;
    float phase;  // radians
  };
  std::vector<Rest> rest_;  // of what shakes, in its parent
};

}  // namespace Doduva
