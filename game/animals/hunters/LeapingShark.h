// One shark of a SharkLungeBite: it turns to somebody, flies at him, bites, falls down with him in its mouth and shakes
// its head, wildly at first. It moves without physics; whom it has bitten hangs from its mouth.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/gimmicks/water/WaterBody.h"

namespace Engine {
class Animator;
class AudioClip;
class ConfigurableJoint;
class Rigidbody;
}  // namespace Engine
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

enum class SharkPhase : int { Swimming, Waiting, Turning, Flying, Falling, Thrashing };

struct SharkLungeSettings {
  // ---- It flies
  float turnRise = 0;  // m out of the sea while it turns
  float turnSeconds = 0.25f;
  float flySpeed = 9;  // m/s
  float accelSeconds = 0.15f;
  float steerDegPerSec = 540;
  float biteReach = 0.45f;  // m
  float maxFlySeconds = 3;  // after which it bites, whatever there is

  // ---- It bites
  float knockSpeed = 2.5f, knockUpSpeed = 0.8f;  // m/s
  std::shared_ptr<AudioClip> scream;             // of whoever was free
  float screamVolume = 1;

  // ---- It comes down
  bool lieOnWater = false;       // where there is some; else always on the floor
  float waterLieHeight = -0.1f;  // m of its middle above the water
  float floorY = 0;              // m in the world
  float lieHeight = 0.75f;       // m of its middle above the floor
  float fallSeconds = 0.45f;
  float fallForward = 0.6f;  // m
  float noseDownDeg = 12;

  // ---- It shakes him
  float shakeHz = 3, shakeDeg = 25;
  float shakePivot = 0.65f;  // 0: about its middle, 1: about its mouth, so that its tail swings most
  float rollDeg = 12;
  float thrashSeconds = 2.8f;
  float calmShakeDeg = 6;  // from then on
  float thrashAnimSpeed = 2.5f;
  FIELDS(turnRise, turnSeconds, flySpeed, accelSeconds, steerDegPerSec, biteReach, maxFlySeconds, knockSpeed,
         knockUpSpeed, scream, screamVolume, lieOnWater, waterLieHeight, floorY, lieHeight, fallSeconds, fallForward,
         noseDownDeg, shakeHz, shakeDeg, shakePivot, rollDeg, thrashSeconds, calmShakeDeg, thrashAnimSpeed)
};

class LeapingShark {
 public:
  using Person = Bola::RagdollBindable;

  struct Model {
    Ref<SceneObject> body;  // its Animator knows "isSwimming", and "isAttacking", which opens its mouth
    Vec3 mouthLocal{0, 0.2f, 4.4f};
    FIELDS(body, mouthLocal)
  };

  LeapingShark(const Component& director, const SharkLungeSettings& settings, const Model& model);

  void GoFor(Person& target, float at);  // s of game time
  SharkPhase Phase() const { return phase_; }
  Person* Target() const { return target_.get(); }
  SceneObject* Body() const { return model_.body.get(); }
  Vec3 Mouth() const;
  bool IsBusy() const { return phase_ != SharkPhase::Swimming && phase_ != SharkPhase::Thrashing; }
  bool HasBitten() const { return phase_ >= SharkPhase::Falling; }
  float BiteTime() const { return biteTime_; }  // s of game time; below 0: not yet

  void OnFrame();
  void OnPhysicsStep();
  void LetGo();

  static WaterBody* WaterUnder(Vec3 point);       // however high above it
  static Vec3 TargetPoint(const Person& person);  // the middle of the trunk

 private:
  float Elapsed() const;  // s of its phase
  void Enter(SharkPhase phase);
  Quat Facing() const;  // to the target
  void BeginTurn();
  void Turn();
  void Fly();
  bool IsInIce() const;  // the target: its teeth slip off, and it drops before the crystal
  bool MeetsIce() const;
  void Bite();
  void Snatch();
  bool Knock();
  void Hook();
  void Fall();
  void Thrash();
  void SplashAt(WaterBody* water, Vec3 point) const;

  const Component& director_;
  const SharkLungeSettings& settings_;
  Model model_;
  Ref<Animator> animator_;
  Ref<Person> target_;
  SharkPhase phase_ = SharkPhase::Swimming;
  float since_ = 0, biteTime_ = -1;  // s of game time
  Vec3 fromPosition_{}, toPosition_{};
  Quat fromRotation_;
  bool isHungry_ = false;  // its mouth is empty still
  float yaw_ = 0;          // degrees
  Vec3 pivot_{};           // that stays where it is while it shakes
  Ref<WaterBody> water_;   // that it lies on
  Ref<Rigidbody> mouthBody_;
  Ref<ConfigurableJoint> joint_;
};

}  // namespace Doduva
