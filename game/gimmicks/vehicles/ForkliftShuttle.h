// A forklift that drives to and fro. Whoever lies bound before its forks is lifted, carried to the other end and tipped
// off there.
#pragma once

#include <map>

#include "game/gimmicks/vehicles/TrackMachine.h"

namespace Doduva {

class ForkliftShuttle : public TrackMachine {
 public:
  enum class Phase : int { Forward, Scoop, Unload, Reverse, Wait };

  float routeLength = 4.5f;                     // m ahead of where it stands
  float driveSpeed = 1.6f;                      // m/s
  float waitSeconds = 0.6f;                     // at each end
  Ref<SceneObject> carriage;                    // forks and pallet; lengths below are in its space
  float lowHeight = 0.04f, carryHeight = 0.3f;  // m
  float liftSpeed = 0.5f;                       // m/s
  float frontReach = 2.3f, rearReach = 1.3f;    // m from its middle to its ends
  Vec3 scoopZoneCenter{0, 0.3f, 1.9f}, scoopZoneHalf{0.8f, 0.4f, 0.5f};
  Vec3 holdPoint{0, 0.45f, 1.25f};                               // for his hips, which are drawn there:
  float holdStiffness = 40, holdDamping = 9, holdMaxAccel = 30;  // 1/s², 1/s, m/s²
  float liftFirstMargin = 0.1f;  // m below it, he is lifted first; he would be pressed against the pallet's edge
  float scoopGiveUpSeconds = 4;  // 0: never
  float unloadPushSpeed = 1.2f;  // m/s
  float reloadCooldown = 6;      // s
  Ref<SceneObject> beacon;       // turns on its roof
  float beaconDegreesPerSecond = 360;
  FIELDS_AFTER(TrackMachine, routeLength, driveSpeed, waitSeconds, carriage, lowHeight, carryHeight, liftSpeed,
               frontReach, rearReach, scoopZoneCenter, scoopZoneHalf, holdPoint, holdStiffness, holdDamping,
               holdMaxAccel, liftFirstMargin, scoopGiveUpSeconds, unloadPushSpeed, reloadCooldown, beacon,
               beaconDegreesPerSecond)

  Phase CurrentPhase() const { return phase_; }
  float Position() const { return s_; }  // m along its route
  Person* Carried() const { return carried_.get(); }
  bool Released() const { return loose_; }

  bool Load(Person* person);
  void Boost() override;
  void ReleaseToPhysics();

  static Vec3 ScoopAim(Vec3 hips, Vec3 hold, float margin);
  static Vec3 HoldAcceleration(Vec3 positionError, Vec3 velocityError, float stiffness, float damping, float most);

  ForkliftShuttle();
  Rigidbody* Body() const override { return body_.get(); }
  void OnCreate() override;
  void OnFrame() override;

 protected:
  void Drive(float dt) override;
  Vec3 Velocity() const override { return heading_ * (phase_ == Phase::Reverse ? -speed_ : speed_); }
  void Feel(Kind kind) override;

 private:
  bool DriveTowardEnd(float direction, float dt);  // true once it is there
  bool Lift(float height, float dt) const;         // likewise
  void Wait(Phase then);
  void Scoop(float dt);
  void FindLoad();
  void Hold(float dt);
  bool HoldReached() const;
  void LetPallet(bool pass) const;
  Person* Unload();

  Ref<Rigidbody> body_;
  Pose start_;
  Vec3 heading_{0, 0, 1};
  float s_ = 0, waitTimer_ = 0;  // m, s
  Phase phase_ = Phase::Forward, afterWait_ = Phase::Reverse;
  Ref<Person> carried_;
  std::optional<Vec3> lastHold_;               // a step ago
  float scoopStart_ = 0;                       // s of game time
  std::map<Ref<Person>, float> ignoredUntil_;  // the same
};

}  // namespace Doduva
