// Any car of the street. Whoever stands in its way is knocked down, and it drives on. A bola sends it flying, and it
// blows up where it comes down.
#pragma once

#include <set>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/PerRun.h"
#include "engine/physics/Rigidbody.h"
#include "engine/sound/Sound.h"
#include "game/gimmicks/traffic/CarBurst.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"

namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class StreetCar : public Component, public Bola::IBolaObstacleHitReceiver {
 public:
  using Person = Bola::RagdollBindable;
  using Companions = With<Rigidbody>;

  float toppleSpeed = 3.5f, toppleUpSpeed = 2.5f;  // m/s of whom it runs over,
  float toppleCenterPull = 0.5f;                   // who flies so far out of its way towards the picture's middle;
  float toppleAnchorX = 0;                         // m, where that is
  float relaxedMuscleWeight = 0.05f;               // 0..1: who is no stronger lies there, and is driven over
  std::vector<Ref<SceneObject>> wheels;            // roll about their x
  float wheelRadius = 0.34f;                       // m
  std::shared_ptr<AudioClip> hornSe;               // once, for the first who stand in its way
  FIELDS(toppleSpeed, toppleUpSpeed, toppleCenterPull, toppleAnchorX, relaxedMuscleWeight, wheels, wheelRadius, hornSe)

  static PerRun<Event<StreetCar&, Person&>> Toppled;

  bool Driving() const { return driving_; }
  bool Launched() const { return launched_; }
  bool HasExploded() const { return exploded_; }
  int ToppledCount() const { return toppledCount_; }

  void Explode(bool byFire = false);  // then whoever is near flies

  static Vec3 TopplePushDirection(Vec3 heading, float bodyX, float anchorX, float centerPull);
  // m/s; its height stays. The latter two are m/s².
  static Vec3 DriveVelocity(Vec3 current, Vec3 heading, float speed, float acceleration, float deceleration, float dt);

  void OnBolaObstacleHit(const Strike& strike) override;
  void OnCreate() override { body_ = Owner().Get<Rigidbody>(); }
  void OnFrame() override;
  void OnPhysicsStep() override;
  void OnContactBegin(const Contact&) override { OnTouch(); }
  void OnContactStay(const Contact&) override { OnTouch(); }

 protected:
  virtual const CarBurst& Burst() const = 0;
  virtual Vec3 Heading() const = 0;                                 // flat, unit
  virtual void Drive(float dt) = 0;                                 // every physics step while it does
  virtual void Launch(const Strike& strike);                        // a bola has struck it
  virtual bool IsOutOfReach(const Person&) const { return false; }  // though the car touches them
  virtual void OnExplode() {}

  void SetOff();  // with its AudioSource, if it has one, for an engine
  void TurnTowards(Vec3 heading, float degrees);
  Vec3 Middle() const { return body_ ? body_->WorldCenterOfMass() : Owner().Position(); }

  Ref<Rigidbody> body_;
  bool driving_ = false;

 private:
  void Honk();
  void RunOver();
  bool TryTopple(Person& person);
  void OnTouch();

  bool launched_ = false, exploded_ = false, honked_ = false;
  float launchTime_ = 0;  // s of game time
  int toppledCount_ = 0;
  std::set<Ref<Person>> drivenOver_;  // they no longer touch
};

}  // namespace Doduva
