// A gorilla that charges along a path through everybody who stands there. They fly off to both sides and whirl about.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/gimmicks/ChargeKnock.h"
#include "game/gimmicks/PassedPeople.h"
#include "game/gimmicks/Polyline.h"

namespace Engine {
class AudioClip;
class Rigidbody;
}  // namespace Engine

namespace Doduva {

class GorillaCharge : public Component, public ChaosSpinSettings {
 public:
  using Person = Bola::RagdollBindable;
  static constexpr bool Single = true;

  std::vector<Vec3> waypoints;  // m, in its parent's space; it waits at the first
  float speed = 9;              // m/s
  float startDelay = 0;         // s
  float turnDegPerSec = 360;
  float runAnimSpeed = 1.6f;                          // of its animators,
  std::string runBool{"isRunning"}, runState{"Run"};  // which then get this parameter and this state
  bool hideAtEnd = true;
  Vec3 probeCenter{0, 0.9f, 0.2f}, probeHalfExtents{0.9f, 0.9f, 1.1f};  // m: who is in there is knocked away
  float knockForwardSpeed = 5, knockUpSpeed = 4;                        // m/s
  float knockSideSpeed = 3;      // m/s at the edge of its way, half as much in the middle
  float sideDeadZone = 0.15f;    // m from the middle: they fly to the left and the right in turn
  float knockSpinRadPerSec = 9;  // heels over head, without the chaos
  std::shared_ptr<AudioClip> knockScream;
  float knockScreamVolume = 1;
  bool chaosSpin = true;
  bool passThroughKnocked = true;  // it is faster than they fly: otherwise it pushes them along
  FIELDS_AFTER(ChaosSpinSettings, waypoints, speed, startDelay, turnDegPerSec, runAnimSpeed, runBool, runState,
               hideAtEnd, probeCenter, probeHalfExtents, knockForwardSpeed, knockUpSpeed, knockSideSpeed, sideDeadZone,
               knockSpinRadPerSec, knockScream, knockScreamVolume, chaosSpin, passThroughKnocked)

  bool IsRunning() const { return running_; }
  bool Finished() const { return finished_; }
  float Traveled() const { return traveled_; }  // m
  int KnockOutCount() const { return static_cast<int>(knocked_.size()); }

  bool TryKnockOut(Person* person);

  static Vec3 KnockVelocity(Vec3 heading, float side, float forward, float sideSpeed, float up);  // side: 1 is right

  void OnCreate() override;
  void OnStart() override;
  void OnPhysicsStep() override;

 private:
  void StartRunning();
  Vec3 HeadingAt(float distance) const;
  void Run(float dt);
  void ProbePeople();
  Vec3 KnockVelocityFor(const Person& person) const;

  Ref<Rigidbody> body_;
  Polyline path_;                    // in the world
  float waited_ = 0, traveled_ = 0;  // s, m
  bool running_ = false, finished_ = false;
  std::vector<Ref<Person>> knocked_;
  PassedPeople passed_;
  ChaosSpins chaos_;
};

}  // namespace Doduva
