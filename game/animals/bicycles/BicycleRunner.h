// A bicycle that somebody rides round an oval. Whoever binds the rider sees it run away without him, until it breaks at
// the fence. Whoever binds the bicycle sees it fall apart under him.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "engine/physics/Rigidbody.h"
#include "game/Names.h"
#include "game/animals/bicycles/OvalCourse.h"
#include "game/animals/riding/RiderEjection.h"
#include "game/levels/clear/ILevelCompleteGate.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva::Bola {
class BindableCurveRegion;
}

namespace Doduva {

class BicycleShatter;
class RagdollMountRider;

// Rides a bicycle in place of its runner.
class IBicycleRideOverride {
 public:
  virtual ~IBicycleRideOverride() = default;
  virtual void Step() = 0;          // until it is broken
  virtual void OnRiderBound() = 0;  // and gone
};

class BicycleRunner : public Component, public RiderEjection, public Bola::ILevelCompleteGate {
 public:
  static constexpr bool Single = true;
  using Companions = With<Rigidbody>;
  enum class Phase : int { Circling = 0, Runaway = 1, Crashed = 2, ShatterEject = 3, Done = 4 };

  // ---- The course
  Ref<SceneObject> courseCenter;                      // the world's origin unless set
  float courseRadiusX = 1.18f, courseRadiusZ = 3.9f;  // m
  float runSpeed = 2.6f;                              // m/s
  float acceleration = 30;      // m/s²: more than runSpeed² · courseRadiusZ / courseRadiusX², or it swings wide
  float lookAheadTime = 0.22f;  // s along the course to where it steers
  bool clockwise = false;       // otherwise it turns to the right at the far end
  float turnDegreesPerSecond = 480;
  Ref<Bola::RagdollBindable> riderBindable;  // sits on it by his RagdollMountRider

  // ---- Running away
  float runawaySpeedBoost = 1.45f;               // factor
  float fenceRadiusX = 2.85f, fenceRadiusZ = 6;  // m, round the same centre
  float fenceArcHalfDeg = 95;                    // to both sides of the far end; the near one is open
  float maxDepartWaitSeconds = 5;                // on the course; then it leaves it anywhere
  float crashTimeoutSeconds = 4;                 // after that, until it breaks on its own

  float crashShowSeconds = 1.4f;  // then the level may end
  float gateTimeoutSeconds = 12;
  FIELDS_AFTER(RiderEjection, courseCenter, courseRadiusX, courseRadiusZ, runSpeed, acceleration, lookAheadTime,
               clockwise, turnDegreesPerSecond, riderBindable, runawaySpeedBoost, fenceRadiusX, fenceRadiusZ,
               fenceArcHalfDeg, maxDepartWaitSeconds, crashTimeoutSeconds, crashShowSeconds, gateTimeoutSeconds)

  BicycleRunner();

  Phase CurrentPhase() const { return phase_; }
  bool IsRunaway() const { return phase_ == Phase::Runaway; }
  bool HasRideOverride() const { return ride_; }
  BicycleShatter* Shatter() const { return shatter_.get(); }
  RagdollMountRider* Mount() const;         // null without a rider
  void EjectRider();                        // once in its life
  std::optional<Vec3> FallenRider() const;  // where he lies since he is off

  bool IsGateOpen() const override { return phase_ == Phase::Done || riderDroppedOut_; }
  float GateTimeoutSeconds() const override { return gateTimeoutSeconds; }

  void OnCreate() override;
  void OnEnable() override;
  void OnStart() override;
  void OnPhysicsStep() override;
  void OnDisable() override;

 private:
  void Enter(Phase phase);
  bool HasLostRider() const;
  Vec3 RoundTheFallen() const;
  void PassOthers(bool pass) const;  // it and its rider: the other bicycles and theirs
  void Circle(float speed);
  void RunAway();
  bool Departs();
  void Steer(Vec3 velocity);
  bool LoseRider();  // false when he is gone already
  void HandleRiderGone();
  void HandleRegionBound(Bola::BindableCurveRegion& region);
  void HandleBroken();
  OvalCourse Oval(float radiusX, float radiusZ) const;

  Ref<Rigidbody> body_;
  Ref<BicycleShatter> shatter_;
  std::vector<Ref<Bola::BindableCurveRegion>> regions_;
  std::vector<Ref<BicycleRunner>> others_;
  IBicycleRideOverride* ride_ = nullptr;  // on the same object
  Phase phase_ = Phase::Circling;
  float phaseTimer_ = 0;           // s
  std::optional<Vec3> departure_;  // its heading since it has left the course
  bool riderGone_ = false, riderDroppedOut_ = false;
};

}  // namespace Doduva
