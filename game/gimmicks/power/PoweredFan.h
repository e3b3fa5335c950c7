// A large fan on a generator. Each stage turns it faster; its wind blows people over, and after a while at top speed it
// breaks: the blades fly, the head droops and smokes.
#pragma once

#include <unordered_map>
#include <vector>

#include "engine/core/SceneObject.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/sound/Sound.h"
#include "game/Names.h"
#include "game/gimmicks/power/IPowerLoad.h"

namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class PoweredFan : public Component, public IPowerLoad {
 public:
  static constexpr bool Single = true;

  Ref<SceneObject> bladeRoot;                 // turns about its z, and blows along it
  Ref<SceneObject> head;                      // droops once it is broken
  std::vector<Ref<Collider>> bladeColliders;  // only touch anything once they fly
  std::vector<float> speeds{200, 600, 1400};  // degrees/s, from the first stage; it has as many stages
  float spinUp = 900;                         // degrees/s²
  std::vector<float> pushSpeeds{0, 3, 6};     // m/s, from the first stage
  float upSpeed = 0.5f;                       // m/s
  float coneRange = 4.5f;                     // m
  float coneHalfAngleDeg = 30;
  float sweepInterval = 0.25f;                      // s between looks for people
  Ref<ParticleSystem> windFx;                       // below the blades, toward +z
  float windFxMaxRate = 90;                         // particles/s
  float windFxSpeedMin = 2.5f, windFxSpeedMax = 7;  // m/s
  float breakDelay = 1.5f;                          // s at top speed
  float bladeEjectSpeed = 3.5f;                     // m/s
  float bladeMass = 0.4f;                           // kg
  Ref<SceneObject> breakFxPrefab, breakSmokePrefab;
  float breakFxScale = 1, breakSmokeScale = 0.5f;
  float breakSmokeSeconds = 4;
  float droopDeg = 35;
  float droopSeconds = 0.6f;
  Ref<AudioSource> hum;
  float humPitchMin = 0.7f, humPitchMax = 1.6f;
  FIELDS(bladeRoot, head, bladeColliders, speeds, spinUp, pushSpeeds, upSpeed, coneRange, coneHalfAngleDeg,
         sweepInterval, windFx, windFxMaxRate, windFxSpeedMin, windFxSpeedMax, breakDelay, bladeEjectSpeed, bladeMass,
         breakFxPrefab, breakSmokePrefab, breakFxScale, breakSmokeScale, breakSmokeSeconds, droopDeg, droopSeconds, hum,
         humPitchMin, humPitchMax)

  Event<> BrokenEvent;

  int Stage() const override { return stage_; }
  void OnPower(int stage) override;
  void Break();
  bool IsBroken() const { return isBroken_; }
  int PushCount() const { return pushCount_; }

  // Whatever the heights.
  static bool IsInCone(Vec3 origin, Vec3 forward, Vec3 point, float range, float halfAngleDeg);

  void OnCreate() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  int MaxStage() const { return static_cast<int>(speeds.size()); }
  const SceneObject& Source() const { return bladeRoot ? *bladeRoot : Owner(); }
  Vec3 WindForward() const;
  void Run();
  void Droop();
  void ShowWind(float share);
  void Sweep();
  void Eject(Collider& blade);
  void StopSmoke();

  int stage_ = 0;
  float speed_ = 0;  // degrees/s
  float secondsAtMax_ = 0;
  bool isBroken_ = false;
  int pushCount_ = 0;
  float nextSweepTime_ = 0;  // s of game time
  Quat headRest_;
  float droop_ = 0;                                               // 0..1
  std::unordered_map<Ref<Bola::RagdollBindable>, int> pushedAt_;  // the stage that blew them over last
  Ref<SceneObject> smoke_;
};

}  // namespace Doduva
