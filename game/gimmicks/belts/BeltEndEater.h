// A giant's face at the end of a conveyor belt. He eats what rides off it. People taste horrible: he spits them out
// beside it. A bola in his face hurts.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/animals/eater/EatManFace.h"
#include "game/gimmicks/belts/ConveyorBelt.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"

namespace Doduva {

class BeltEndEater : public Component, public Bola::IBolaObstacleHitReceiver {
 public:
  enum class State : int { Waiting = 0, Chomping = 1, Flinching = 2 };

  Ref<ConveyorBelt> belt;
  Ref<EatManFace> face;
  Ref<SceneObject> shakeRoot;  // what shakes and tilts of him
  float catchRadius = 0.35f;   // m round his mouth
  float swallowSeconds = 0.15f;
  float sinkIntoMouth = 0.25f;  // m
  float closeSeconds = 0.1f;
  float chewPeriod = 0.18f;  // s
  int chewCount = 2;
  float chewOpen = 0.3f;  // 0..1
  float reopenSeconds = 0.2f;
  float chewRollDeg = 4;
  float flinchSeconds = 0.5f;
  float flinchShakeDeg = 5, flinchShakeHz = 22;
  float flinchCooldown = 0.25f;                    // s
  float spitUpSpeed = 4.5f, spitSideSpeed = 2.8f;  // m/s
  FIELDS(belt, face, shakeRoot, catchRadius, swallowSeconds, sinkIntoMouth, closeSeconds, chewPeriod, chewCount,
         chewOpen, reopenSeconds, chewRollDeg, flinchSeconds, flinchShakeDeg, flinchShakeHz, flinchCooldown,
         spitUpSpeed, spitSideSpeed)

  int EatenCount() const { return eaten_; }
  int SpatOutCount() const { return spatOut_; }
  bool Chomping() const { return state_ == State::Chomping; }
  bool Flinching() const { return state_ == State::Flinching; }

  static bool ShouldCatch(float beltLocalZ, float beltHalf, float distanceToMouth, float radius) {
    return beltLocalZ > beltHalf && distanceToMouth <= radius;
  }
  static float ChompDuration(float close, float chewPeriod, int chews, float reopen);
  static float ChompMouthOpen01(float t, float close, float chewPeriod, int chews, float chewOpen, float reopen);
  static float FlinchShake(float t, float duration, float amplitude, float hz);  // in the amplitude's unit

  void OnBolaObstacleHit(Vec3 point, Vec3 direction) override;
  void OnStart() override;
  void OnPhysicsStep() override;
  void OnFrame() override;

 private:
  struct Mouthful {
    Ref<SceneObject> what;
    Vec3 from{}, size{1, 1, 1};
    float t = 0;  // 0..1
  };
  void Enter(State state, float time = 0);
  void Catch(SceneObject& load, Rigidbody& body);
  void SpitOutPeople(Vec3 mouth);
  void AdvanceState();
  void Swallow();
  void ShowFace();

  State state_ = State::Waiting;
  float stateTime_ = 0;       // s
  float lastFlinchAt_ = -10;  // s of game time
  bool chompAfterFlinch_ = false;
  int eaten_ = 0, spatOut_ = 0;
  Quat shakeBase_;
  std::vector<Mouthful> mouthfuls_;
};

}  // namespace Doduva
