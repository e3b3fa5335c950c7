// A dog on its leash. It waits as long as its owner stands; once he is bound it barks, bolts, and drags him through the
// park. It shies at fire, too, and pulls him off his feet.
#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/animation/Animator.h"
#include "engine/core/Component.h"
#include "engine/physics/Rigidbody.h"
#include "game/Names.h"
#include "game/elements/fire/ignition/IFireSpookable.h"
#include "game/gimmicks/PhysicsRope.h"
#include "game/gimmicks/StuckWatch.h"
#include "game/levels/clear/ILevelCompleteGate.h"
#include "game/people/bound/RagdollBindable.h"

namespace Engine {
class AudioClip;
}

namespace Doduva {

class RagdollRopeTension;

class LeashRunner : public Component, public Bola::ILevelCompleteGate, public Bola::IFireSpookable {
 public:
  static constexpr bool Single = true;
  using Companions = With<Rigidbody>;
  enum class Phase : int { Waiting = 0, Alerted = 1, Running = 2, Dwelling = 3, Stopping = 4, Done = 5 };

  Ref<Bola::RagdollBindable> owner;
  Ref<PhysicsRope> leash;                    // the one beside it unless set
  Ref<Animator> animator;                    // the one below it unless set
  Ref<SceneObject> ownerGrip;                // the leash's knot, below a lower arm; unless set
  std::string gripAnchorName = "LeashGrip";  // the one of this name

  // ---- Where it runs, m and m/s
  Ref<SceneObject> runPointA, runPointB;    // to and fro between two,
  std::vector<Ref<SceneObject>> runPoints;  // or from one to any other
  float runSpeed = 3.5f;
  Vec2 speedJitter{1, 1};   // factor, drawn for each way
  Vec2 dwellRange{0, 0};    // s that it sniffs at each point
  float acceleration = 14;  // m/s²
  float arriveDistance = 0.5f;
  float turnSpeedDeg = 540;     // at which it faces its way,
  float steerSpeedDeg = 200;    // and that turns
  float turnSpeedScale = 0.5f;  // 0.2..1 of its speed in sharp bends
  float runDuration = 5;        // s
  bool runForever = false;      // the level goes on after runDuration all the same
  float stopDeceleration = 8;   // m/s²
  float startDelay = 1.15f;     // s from the bind; longer than its bark

  // ---- Barking
  bool barkOnStart = true;
  std::shared_ptr<AudioClip> barkSe;
  float barkVolume = 0.45f, barkPitchJitter = 0.05f;
  int barkBurstCount = 2;
  float barkBurstInterval = 0.17f;                                    // s
  Vec2 barkIntervalRange{1.6f, 2.4f};                                 // s from one burst to the next,
  bool barkRepeat = false;                                            // if there is one
  std::string runBoolName = "isRunning", barkBoolName = "isBarking";  // of its animator

  bool blockLevelCompleteUntilRunEnds = true;
  float gateTimeoutSeconds = 10;
  bool ignoreOwnerCollision = true;

  // ---- From fire
  float fleeSeconds = 5;
  float fleeSpeedScale = 1;
  bool tripOwnerOnFlee = true;
  float ownerTripSeconds = 6.5f;    // longer than it flees, or he pulls it back
  float ownerTripKickSpeed = 2.5f;  // m/s

  FIELDS(owner, leash, animator, ownerGrip, gripAnchorName, runPointA, runPointB, runPoints, runSpeed, speedJitter,
         dwellRange, acceleration, arriveDistance, turnSpeedDeg, steerSpeedDeg, turnSpeedScale, runDuration, runForever,
         stopDeceleration, startDelay, barkOnStart, barkSe, barkVolume, barkPitchJitter, barkBurstCount,
         barkBurstInterval, barkIntervalRange, barkRepeat, runBoolName, barkBoolName, blockLevelCompleteUntilRunEnds,
         gateTimeoutSeconds, ignoreOwnerCollision, fleeSeconds, fleeSpeedScale, tripOwnerOnFlee, ownerTripSeconds,
         ownerTripKickSpeed)

  bool IsGateOpen() const override;
  float GateTimeoutSeconds() const override { return blockLevelCompleteUntilRunEnds ? gateTimeoutSeconds : 0; }
  bool CanBeSpooked() const override;
  void OnFireSpook(Vec3 firePoint) override;

  Phase CurrentPhase() const { return phase_; }
  bool IsRunning() const;
  bool IsFleeing() const { return fleeing_; }
  int FleeCount() const { return fleeCount_; }

  static std::optional<std::size_t> PickFarthestIndex(std::span<const Vec3> points, Vec3 from);  // over the ground

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnStart() override;
  void OnPhysicsStep() override;

 private:
  void HandleOwnerBound(Bola::IBindable&);
  void FindRoute();
  void TieLeash();
  void Enter(Phase phase, bool runs);
  void BeginRun();
  void BeginLeg(SceneObject* target, bool snap);
  SceneObject* FarthestFrom(Vec3 point) const;
  SceneObject* NextPoint() const;

  void HoldStill();
  void Run(float dt);
  void LeapOverOwner(float dt);
  void Dwell(float dt);
  void Brake(float dt);
  float SteerToTarget(float dt);  // gives the speed's factor
  void Move(float speed, float dt);
  float Speed() const;  // m/s over the ground
  void CountShow(float dt);

  void TripOwner();
  void UpdateOwnerTension();
  void ResetBarking();
  void Bark(float dt);
  void SetRuns(bool runs);
  void SetBarks(bool barks);

  Ref<Rigidbody> body_;
  Ref<RagdollRopeTension> ownerTension_;  // while he is dragged unbound
  std::vector<Ref<SceneObject>> route_;
  Ref<SceneObject> target_;
  Phase phase_ = Phase::Waiting;
  float phaseTimer_ = 0, runElapsed_ = 0, fleeElapsed_ = 0;  // s
  float legSpeed_ = 0;                                       // m/s
  StuckWatch stuck_;
  float dwellSeconds_ = 0, leapTimer_ = 0;
  Vec3 heading_{0, 0, 1};   // over the ground
  bool triggered_ = false;  // its owner was bound
  bool gateOpened_ = false;
  bool fleeing_ = false;
  Vec3 firePoint_{};  // from which it flees
  int fleeCount_ = 0;
  float barkTimer_ = 0, barkBurstTimer_ = 0;  // s
  int barkRemaining_ = 0;
  bool barkDone_ = false;
};

}  // namespace Doduva
