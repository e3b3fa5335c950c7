// A machine that drives to and fro along a straight line and doesn't look where it goes: whoever stands in its way is
// pushed aside. Electricity makes it lurch off; a magnet that binds anybody in the level pulls it off its line for
// good.
#pragma once

#include <memory>
#include <set>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/BolaElementKind.h"
#include "game/elements/IElementFieldListener.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"

namespace Engine {
class Rigidbody;
}
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class TrackMachine : public Component, public Bola::IElementFieldListener, public Bola::IBolaObstacleHitReceiver {
 public:
  using Person = Bola::RagdollBindable;
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;
  using Kind = Bola::BolaElementKind;

  float acceleration = 2.5f, brakeDeceleration = 3;  // m/s²
  std::vector<Ref<SceneObject>> wheels;
  float wheelRadius = 0.15f;  // m
  Vec3 wheelLocalAxis{0, 1, 0};

  Vec3 pushHalfExtents{0.55f, 0.8f, 0.3f};  // m: across, up and along, of the room before it where it meets people
  float pushSideSpeed = 2.2f, pushUpSpeed = 2.2f;  // m/s of whom it pushes aside,
  float pushTowardX = 0;                           // to where the picture's middle lies, m
  float pushMinSpeed = 0.4f;                       // m/s from which on it does

  float reactRadius = 2;  // m within which electricity binds or lands
  float boostMultiplier = 2.6f, boostAcceleration = 14, boostSeconds = 2.5f;  // times its speed, m/s², s
  Ref<SceneObject> sparkFx;
  float sparkFxScale = 0.5f;
  FIELDS(acceleration, brakeDeceleration, wheels, wheelRadius, wheelLocalAxis, pushHalfExtents, pushSideSpeed,
         pushUpSpeed, pushTowardX, pushMinSpeed, reactRadius, boostMultiplier, boostAcceleration, boostSeconds, sparkFx,
         sparkFxScale)

  virtual Rigidbody* Body() const = 0;
  virtual void Boost() = 0;
  bool Boosting() const;
  float Speed() const { return speed_; }                                  // m/s along its way
  int ToppledCount() const { return static_cast<int>(toppled_.size()); }  // whom it has pushed or run over

  static bool ShouldBrake(float speed, float remaining, float deceleration);  // to stop in so many m

  void OnElementBindReaction(Bola::BolaView& bola, Vec3 point, const Element& element) override;
  void OnElementLanded(Bola::BolaView& bola, Vec3 point, const Element& element) override;
  using IBolaObstacleHitReceiver::OnBolaObstacleHit;
  void OnBolaObstacleHit(const Strike& strike) override;

  void OnEnable() override;
  void OnPhysicsStep() override;
  void OnDisable() override;

 protected:
  virtual void Drive(float dt) = 0;   // every physics step until it has come loose
  virtual Vec3 Velocity() const = 0;  // with which it does
  virtual bool Reaches(Kind kind, Vec3 point) const;
  virtual void Feel(Kind kind);
  virtual bool Push(Person& person, Vec3 way, float speed);  // who stands in its way; false when he stays

  bool Accelerate(float cruiseSpeed, float remaining, bool canBrake, float dt);  // true while it brakes
  bool HasArrived(float remaining, bool braking) const;
  void Roll(float distance) const;
  // Reach: m to its front end. It stops before whoever is being wound by a rope, until that is done.
  void PushPeople(Vec3 way, float reach, float speed);
  void StartBoost(Vec3 sparksAt);
  void ComeLoose(Vec3 velocity);

  float speed_ = 0;
  bool loose_ = false;

 private:
  Vec3 Aside(Vec3 way, float speed) const;  // m/s of whom it pushes
  void React(Bola::BolaView& bola, Vec3 point, Kind kind);

  float boostUntil_ = -1;  // s of game time
  int handledShotId_ = 0;
  std::set<Ref<Person>> toppled_;
};

}  // namespace Doduva
