// One of the pigeons of a PigeonFeederAttack.
#pragma once

#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/animals/hunters/FlyingBird.h"

namespace Engine {
class Rigidbody;
}

namespace Doduva {

struct PigeonSettings : FlyingBird {
  // ---- They feed
  std::string idleState = "Idle", peckState = "Attack";  // of their Animator
  float peckIntervalMin = 0.5f, peckIntervalMax = 1.4f;  // s

  // ---- They dive at him, one after the other
  float launchInterval = 0.15f;                 // s
  float liftSeconds = 0.3f, liftHeight = 1.3f;  // m, straight up first
  float diveSpeed = 9;                          // m/s
  float hitRadius = 0.25f;                      // m
  float maxDiveSeconds = 1.2f;                  // then it gives up

  // ---- Or they circle his head
  float orbitLaunchInterval = 0.04f;
  float orbitEnterSeconds = 0.35f;
  float orbitRadius = 0.55f, orbitHeight = 0.3f, orbitBob = 0.12f;  // m, from the middle of his head
  float orbitDegPerSec = 360;

  // ---- And they leave
  float bounceSpeed = 3;  // m/s, off him
  float leaveSpeed = 7;
  float leaveAccelSeconds = 0.5f;
  float turnDegPerSec = 540;
  float offscreenMargin = 0.08f;  // of the picture's size
  float leaveSeconds = 5;         // then it is out of sight anyway
  FIELDS_AFTER(FlyingBird, idleState, peckState, peckIntervalMin, peckIntervalMax, launchInterval, liftSeconds,
               liftHeight, diveSpeed, hitRadius, maxDiveSeconds, orbitLaunchInterval, orbitEnterSeconds, orbitRadius,
               orbitHeight, orbitBob, orbitDegPerSec, bounceSpeed, leaveSpeed, leaveAccelSeconds, turnDegPerSec,
               offscreenMargin, leaveSeconds)

  PigeonSettings() { flyAnimSpeed = 1.8f; }
};

class FeederPigeon {
 public:
  enum class Phase { Resting, Rising, Diving, Circling, Leaving, Gone };

  FeederPigeon(const PigeonSettings& settings, SceneObject& body);
  Phase CurrentPhase() const { return body_ ? phase_ : Phase::Gone; }
  Vec3 Position() const { return body_->Position(); }
  const std::string& Name() const { return body_->Name(); }

  void StepPeck();
  void TakeOff(Phase phase, float at);     // game time
  bool StepDive(const Rigidbody* target);  // true in the frame in which it strikes
  void StepCircle(Vec3 head, Vec3 slot);   // a place in the ring, from the head
  void BreakOff();                         // wherever it was on its way to him
  void StepLeave();

  // The i-th of n places in the ring round his head.
  static Vec3 OrbitOffset(const PigeonSettings& settings, int i, int n, float seconds);

 private:
  void Show(const std::string& state, float from, float speed) const;
  void Enter(Phase phase);
  void Leave(Vec3 velocity);
  void MoveBy(Vec3 velocity);

  const PigeonSettings& settings_;
  Ref<SceneObject> body_;
  Phase phase_ = Phase::Resting;
  bool isPecking_ = false;
  float nextPeck_, since_ = 0;  // game time
  Vec3 from_{}, velocity_{}, heading_{};
};

}  // namespace Doduva
