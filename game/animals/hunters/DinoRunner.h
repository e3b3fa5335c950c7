// A dinosaur that runs round a circle and eats whom it is told to. A rope round its legs fells it, one round anything
// else stops it and makes it struggle; ice stops it for good.
//
// It moves its body; its Animator answers to the five parameters below.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Event.h"
#include "game/Names.h"
#include "game/animals/AnimalMotion.h"
#include "game/elements/ice/IPropFreezeReceiver.h"

namespace Engine {
class Animator;
}
namespace Doduva::Bola {
class BindableCurveRegion;
}

namespace Doduva {

class BoundEnemyDevour;

enum class DinoPhase : int {
  Circling = 0,
  ApproachEat = 1,
  Eating = 2,
  Victory = 3,  // roars
  HardStopStruggle = 4,
  LegsFall = 5,
  Done = 6,  // stays as it is, struggling if it did
  Frozen = 7
};

class DinoRunner : public Component, public AnimalMotionSettings, public Bola::IPropFreezeReceiver {
 public:
  static constexpr bool Single = true;
  static constexpr const char* IsRunningParam = "isRunning";
  static constexpr const char* IsAttackingParam = "isAttacking";
  static constexpr const char* IsDeadParam = "isDead";
  static constexpr const char* IsEatingParam = "isEating";
  static constexpr const char* IsRoaringParam = "isRoaring";

  float runSpeed = 2.2f;                // m/s
  float approachSpeed = 3.2f;           // m/s, toward its prey
  float eatStandDistance = 1.6f;        // m from the prey at which it stops
  float approachTimeoutSeconds = 2.5f;  // then it eats from where it is; 0: it never gives up
  float eatSeconds = 2.2f;
  float devourDelaySeconds = 0.9f;  // until its mouth has come down
  float devourShrinkSeconds = 0.5f;
  float eatDecel = 10;       // m/s²
  Ref<SceneObject> jawBone;  // its mouth; a point before it unless set
  float roarSeconds = 1.5f;
  FIELDS_AFTER(AnimalMotionSettings, runSpeed, approachSpeed, eatStandDistance, approachTimeoutSeconds, eatSeconds,
               devourDelaySeconds, devourShrinkSeconds, eatDecel, jawBone, roarSeconds)

  Event<BoundEnemyDevour*> EatStarted;
  Event<BoundEnemyDevour*> EatFinished;  // null when that person is gone; not after a meal that was cut off
  Event<> IncapacitatedEvent;            // once: bound or frozen

  DinoPhase Phase() const { return phase_; }
  bool IsIncapacitated() const { return incapacitated_; }
  bool IsFrozen() const { return phase_ == DinoPhase::Frozen; }
  const SceneObject* Prey() const { return preyAnchor_.get(); }    // toward which it runs or bends
  bool HasBitten() const { return static_cast<bool>(mouthful_); }  // its latest prey is in its mouth, or further
  bool Clockwise() const { return clockwise; }
  float CurrentAngleRad() const { return AnimalMotion::AngleRound(CircleCenter(), Owner().Position()); }
  float AngularSpeedRad() const;  // of its circling, whichever way; 0 in every other phase

  // Only while it circles; false otherwise, and nothing changes.
  bool RequestEat(BoundEnemyDevour* target, SceneObject* preyAnchorBone);  // the bone to which it walks
  bool CelebrateVictory();
  bool ForceFinishEat();  // of a meal that has begun, or the way there
  void AbandonPrey();     // without any other change

  static bool ShouldBeginEating(float horizontalDistance, float standDistance, float elapsed, float timeoutSeconds);

  void OnPropFrozen(const std::shared_ptr<Bola::BolaElementDefinition>& element) override;
  void OnCreate() override;
  void OnEnable() override;
  void OnStart() override;
  void OnPhysicsStep() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  void Enter(DinoPhase phase);
  void Set(const char* parameter, bool value) const;
  void Approach();
  void BeginEating();
  void Eat();
  void FinishEating();
  void Incapacitate();
  void HandleRegionBound(Bola::BindableCurveRegion& region);
  Vec3 JawPoint() const;

  AnimalMotion motion_{*this};
  Ref<Animator> animator_;
  std::vector<Ref<Bola::BindableCurveRegion>> regions_;
  DinoPhase phase_ = DinoPhase::Circling;
  float phaseTimer_ = 0;    // s
  float currentDecel_ = 0;  // m/s², in the end
  bool incapacitated_ = false, hasFallen_ = false, struggling_ = false;

  Ref<BoundEnemyDevour> prey_;
  Ref<SceneObject> preyAnchor_;
  Ref<BoundEnemyDevour> mouthful_;  // follows the jaw until it is gone
};

}  // namespace Doduva
