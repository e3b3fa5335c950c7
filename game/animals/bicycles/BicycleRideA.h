// Bicycles that wander about the picture by themselves, as people do who enjoy the afternoon: round each other, round
// wrecks, and up to the camera now and then. How they fall and fly is left to physics.
#pragma once

#include <memory>

#include "game/animals/bicycles/BicycleRide.h"
#include "game/gimmicks/StuckWatch.h"

namespace Doduva {

class BicycleRideATuning : public BicycleRideTuning {
 public:
  // ---- Its speed. m/s, accelerations m/s².
  float speedMin = 1.8f, speedMax = 3.8f;
  float speedNoiseFrequency = 0.12f;  // 1/s
  float acceleration = 3;
  float yawRateMaxDeg = 140;       // per second
  float turnMinSpeed = 1.2f;       // where it is narrow,
  float turnLookAheadSeconds = 1;  // or will be so soon
  float turnBrakeDeceleration = 6;

  // ---- Wandering: toward a place that strays about a circle ahead of it
  float wanderCircleDistance = 2, wanderCircleRadius = 1.2f;  // m
  float wanderJitterDeg = 220;                                // per second

  // ---- What else draws it, as weights against 1 for wandering
  float containLookAheadSeconds = 1;  // it turns before it would leave its area
  float containWeight = 6;
  float laneHalfWidth = 2.5f;  // m; where there is less room, it rides toward the camera or away from it
  float laneWeight = 1.5f;
  float nearPullAfterSeconds = 5.5f;  // after so long far away it comes near,
  float nearTargetDepth = 5.6f;       // m, until there
  float nearWeight = 2.5f;

  // ---- The others
  float separationRadius = 2.2f, separationWeight = 2;  // m
  float avoidHorizonSeconds = 1.5f;
  float avoidRadius = 2, avoidWeight = 4;  // m to which they would come close
  float avoidMinSpeedScale = 0.35f;
  float avoidBrakeDeceleration = 4;  // m/s²

  // ---- Without its rider it coasts, tips over and breaks
  float coastDeceleration = 1.2f;     // m/s²
  float coastReleaseTiltDeg = 30;     // from there on it only falls
  float coastSteerYawDegPerSec = 35;  // to the side to which it falls
  float tipKickDegPerSec = 25;
  Vec3 coastCenterOfMass{0, 0.55f, 0};
  float coastAngularDamping = 0.3f;  // 1/s
  float tipBreakDeg = 70;
  float tipBreakForceScale = 0.3f;
  float coastTimeoutSeconds = 3.5f;

  // ---- Hit by a bola it flies
  float hitTumbleDegPerSec = 400;
  Vec3 flightCenterOfMass{0, 0.45f, 0};
  float flightAngularDamping = 0.1f;     // 1/s
  float flightLandGraceSeconds = 0.15f;  // in which it is still taking off
  float flightTimeoutSeconds = 3;

  float bikeCrashRelativeSpeed = 4;  // m/s at which it takes another with it
  FIELDS_AFTER(BicycleRideTuning, speedMin, speedMax, speedNoiseFrequency, acceleration, yawRateMaxDeg, turnMinSpeed,
               turnLookAheadSeconds, turnBrakeDeceleration, wanderCircleDistance, wanderCircleRadius, wanderJitterDeg,
               containLookAheadSeconds, containWeight, laneHalfWidth, laneWeight, nearPullAfterSeconds, nearTargetDepth,
               nearWeight, separationRadius, separationWeight, avoidHorizonSeconds, avoidRadius, avoidWeight,
               avoidMinSpeedScale, avoidBrakeDeceleration, coastDeceleration, coastReleaseTiltDeg,
               coastSteerYawDegPerSec, tipKickDegPerSec, coastCenterOfMass, coastAngularDamping, tipBreakDeg,
               tipBreakForceScale, coastTimeoutSeconds, hitTumbleDegPerSec, flightCenterOfMass, flightAngularDamping,
               flightLandGraceSeconds, flightTimeoutSeconds, bikeCrashRelativeSpeed)
};

class BicycleRideA : public BicycleRide {
 public:
  static constexpr const char* TuningResourcePath = "Tuning/BicycleRideATuning";
  static BicycleRideA& AddTo(BicycleRunner& runner);

  float SecondsSinceNear() const { return sinceNear_; }

  void Step() override;
  void OnRiderBound() override;
  void OnContactBegin(const Contact& contact) override;

 private:
  void Fly(Vec3 direction, Vec3 hitPoint) override;
  void Ride();
  void ChooseSpeed(float halfWidth);
  float HalfWidthAhead(const GroundFrame& frame) const;
  Vec3 Wander();
  Vec3 AlongLane(const GroundFrame& frame, float halfWidth) const;
  Vec3 TowardCamera(const GroundFrame& frame) const;
  Vec3 RoundOthers();
  Vec3 KeepApart(Vec3 other, float radius) const;
  float TurningRadius() const;  // m
  Vec3 BackIntoPicture(const GroundFrame& frame, Vec3 steer) const;
  Vec3 SwingInwards(const GroundFrame& frame, Vec3 steer) const;
  void Coast();
  void LetFall(Vec3 centerOfMass, float angularDamping);
  void TellHardHit(const Contact& contact, float speed);

  std::shared_ptr<const BicycleRideATuning> tuning_;
  float noiseSeed_ = 0;
  float rideTime_ = 0, sinceNear_ = 0;  // s
  StuckWatch stuck_;
  float retreatsUntil_ = 0;  // s of the ride
  float wanderAngleDeg_ = 0;
  float fallSide_ = 1;
  int hardHitsTold_ = 0;
};

}  // namespace Doduva
