// Bicycles on planned ways: from place to place in the picture, near the camera and far from it in turn. Their falls
// and flights are planned, too.
#pragma once

#include <array>
#include <memory>

#include "game/animals/bicycles/BicycleRide.h"
#include "game/gimmicks/Polyline.h"

namespace Doduva {

class BicycleRideBTuning : public BicycleRideTuning {
 public:
  // ---- Its speed. m/s, accelerations m/s².
  float cruiseMin = 2.4f, cruiseMax = 3.6f;
  float cornerSpeed = 1.3f;  // where the way turns right back
  float acceleration = 2.2f, deceleration = 3;

  // ---- Its way
  float minSegmentLength = 2.5f;  // m from one place to the next
  float maxTurnDeg = 120;
  int waypointCandidates = 10;
  float waypointLateralFraction = 0.7f;  // of the width; the curves between need more
  float farAfterNearChance = 0.75f;      // 0..1; after a far place always comes a near one

  // ---- The others
  float avoidRadius = 2;          // m at which riders step aside,
  float avoidMaxOffset = 1.1f;    // m off their way at most,
  float avoidOffsetSpeed = 2.4f;  // m/s
  float avoidLookaheadSeconds = 0.8f;
  float avoidPathClearance = 1.5f;  // m between two ways; less costs
  float avoidPathPenalty = 3;       // so much a metre, against a metre of distance to the others
  float avoidBrakeConeDeg = 50;     // for whoever is ahead

  // ---- Hit by a bola it flies
  float hitSpinTurns = 1.25f;
  float hitMinHorizontalScale = 0.3f;  // of its speed, so that it lands in the picture
  float hitLandSafeFraction = 0.9f;    // of the half width that is seen

  // ---- Without its rider it wobbles, topples over and breaks
  float wobbleSeconds = 0.6f, wobbleHz = 2.5f;
  float wobbleAmpStartDeg = 4, wobbleAmpEndDeg = 16;
  float wobbleSpeedScale = 0.55f;
  float toppleSeconds = 0.5f;
  float toppleEndDeg = 82;  // flat on the ground its handlebar would sink in
  float toppleBreakForceScale = 0.35f;

  // ---- Falling or flying, it takes another with it
  float crashDistance = 1.1f, crashHeightBand = 1;  // m
  bool crashWhileRiding = false;                    // also when both are ridden
  FIELDS_AFTER(BicycleRideTuning, cruiseMin, cruiseMax, cornerSpeed, acceleration, deceleration, minSegmentLength,
               maxTurnDeg, waypointCandidates, waypointLateralFraction, farAfterNearChance, avoidRadius, avoidMaxOffset,
               avoidOffsetSpeed, avoidLookaheadSeconds, avoidPathClearance, avoidPathPenalty, avoidBrakeConeDeg,
               hitSpinTurns, hitMinHorizontalScale, hitLandSafeFraction, wobbleSeconds, wobbleHz, wobbleAmpStartDeg,
               wobbleAmpEndDeg, wobbleSpeedScale, toppleSeconds, toppleEndDeg, toppleBreakForceScale, crashDistance,
               crashHeightBand, crashWhileRiding)

  BicycleRideBTuning() {
    leanRateDegPerSec = 90;
    hitHorizontalSpeed = 3.5f;
    hitUpSpeed = 4.4f;
  }
};

class BicycleRideB : public BicycleRide {
 public:
  static constexpr const char* TuningResourcePath = "Tuning/BicycleRideBTuning";
  static BicycleRideB& AddTo(BicycleRunner& runner);

  void Step() override;
  void OnRiderBound() override;

 private:
  void Ride(const GroundFrame& frame);
  void Wobble(const GroundFrame& frame);
  void Topple(const GroundFrame& frame);
  void Fly(Vec3 direction, Vec3 hitPoint) override;
  float LandingScale(Vec3 direction, float seconds) const;
  void FlyOn();
  void CrashIntoOthers();

  float RoundOthers();  // sets the way aside, and tells the share of the speed that is left
  void FollowPath(const GroundFrame& frame, float targetSpeed);
  void MoveTo(Vec3 place);

  // ---- Planning
  void StartPath(const GroundFrame& frame);
  void AdvanceSegment(const GroundFrame& frame);
  void BuildSegment(const GroundFrame& frame);
  Vec3 PickWaypoint(const GroundFrame& frame, Vec3 from, Vec3 inDirection, bool near);
  bool NearComesAfter(bool isNear);
  float Clearance(Vec3 place);
  float PathCrossPenalty(Vec3 from, Vec3 to);

  std::shared_ptr<const BicycleRideBTuning> tuning_;
  std::array<Vec3, 4> points_{};  // it rides from the second to the third
  bool lastIsNear_ = false;       // of them
  Polyline segment_;
  float segmentS_ = 0;               // m behind it
  float cruise_ = 0, endSpeed_ = 0;  // m/s
  Vec3 avoidOffset_{}, avoidOffsetVelocity_{};

  float fallSide_ = 1, fallSpeed_ = 0;  // m/s at which it began to
  float toppleStartDeg_ = 0;            // to which its wobbling brought it
  Pose flightStart_{};                  // of its middle
  Vec3 flightVelocity_{};
  float flightSeconds_ = 0;
};

}  // namespace Doduva
