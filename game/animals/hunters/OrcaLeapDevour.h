// A whale, or whatever else lives in the sea, that eats whoever is bound, one after the other. It leaps out of the
// water through them; in patrol it swims to and fro in sight until then, and fetches those ashore from the sand. The
// level waits for its meals.
//
// It goes through people and things, so its way should lead past those who aren't to be eaten.
#pragma once

#include <optional>
#include <queue>
#include <unordered_set>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/animals/hunters/LeapArc.h"
#include "game/animals/hunters/OrcaBeachLanding.h"
#include "game/gimmicks/water/splash/IOwnSplash.h"
#include "game/levels/clear/ILevelCompleteGate.h"

namespace Doduva {

class OrcaLeapDevour : public Component, public OrcaBeachSettings, public Bola::ILevelCompleteGate, public IOwnSplash {
 public:
  static constexpr bool Single = true;
  enum class SwimPhase { Patrol, HideToCharge, Charge, HideAfterLeap };

  std::vector<Ref<BoundEnemyDevour>> preys;  // people and props
  bool detachPreyOnHit = true;               // a prop stays where the rope hits it, or it would sink,
  float preyHopHeight = 0.5f;                // and hops so high when it is bound, m
  float preyHopSeconds = 0.3f;
  float leapDelaySeconds = 0.15f;  // from the bind on
  float leapSpan = 3.5f;     // m along the ground, from dive to dive; with an entry or in patrol the way down is half
  float leapSeconds = 1.1f;  // and this long, in the same way
  float approachSeconds = 0.75f;  // up to the apex, with an entry or in patrol

  // ---- Out of sight until somebody is bound
  bool hideWhenIdle = true;
  Vec3 leapDirection{};         // to the right of the picture unless set
  Ref<SceneObject> entryPoint;  // comes out of the water there, beyond the picture for instance
  float sinkSeconds = 0.4f;     // after a leap

  // ---- In patrol
  bool patrol = false;
  Ref<SceneObject> patrolPointA, patrolPointB;
  float patrolSpeed = 1.2f, approachSpeed = 4;  // m/s
  float strikeDistance = 0.8f;                  // m from its prey where it leaps
  Vec3 strikeAxis{};                            // dives first and comes from there; straight on unless set
  float chargeDistance = 5;                     // m that it comes up before its prey; 0: swims there in sight
  float diveDistance = 2.5f;                    // m before the leap in which it dives for it
  float apexHeight = 1.3f;                      // m above the surface, and at least 0.2 above its prey
  float approachTimeoutSeconds = 5;             // then it leaps from where it is
  bool floatBoundPrey = false;                  // people stay afloat
  bool beachLandPrey = false;                   // fetches those ashore; a meal takes up to 8 s, two take 12

  Ref<SceneObject> sated;  // comes up in its place when all are eaten
  float gateTimeoutSeconds = 6;
  FIELDS_AFTER(OrcaBeachSettings, preys, detachPreyOnHit, preyHopHeight, preyHopSeconds, leapDelaySeconds, leapSpan,
               leapSeconds, approachSeconds, hideWhenIdle, leapDirection, entryPoint, sinkSeconds, patrol, patrolPointA,
               patrolPointB, patrolSpeed, approachSpeed, strikeDistance, strikeAxis, chargeDistance, diveDistance,
               apexHeight, approachTimeoutSeconds, floatBoundPrey, beachLandPrey, sated, gateTimeoutSeconds)

  SwimPhase Phase() const { return phase_; }
  const OrcaSwimmer& Animal() const { return animal_; }
  OrcaBeachLanding::Stage BeachStage() const { return landing_.CurrentStage(); }
  bool IsBeachPrey(const BoundEnemyDevour& prey) const;

  bool IsGateOpen() const override;
  float GateTimeoutSeconds() const override { return gateTimeoutSeconds; }
  bool SplashesFor(const Rigidbody& body) const override;  // those whom it swallows

  void OnStart() override;
  void OnFrame() override;

 private:
  struct Pending {
    Ref<BoundEnemyDevour> prey;
    float readyTime;  // game time
  };
  struct Hop {
    Ref<BoundEnemyDevour> prey;
    Vec3 from, to;
    float startTime;
  };
  struct Leap {
    Ref<BoundEnemyDevour> prey;
    LeapArc arc;
    float startTime, grabTime;  // the second one since the first
    Quat startFacing;
    bool splashedOut = false, splashedIn = false;
  };

  // ---- Who is bound
  void Watch(BoundEnemyDevour& prey);
  void HoldWhereHit(BoundEnemyDevour& prey);
  void OnPreyBound(BoundEnemyDevour& prey);
  void FloatOnSurface(BoundEnemyDevour& prey) const;
  void StepHops();
  BoundEnemyDevour* TakeNext();  // null as long as nobody is ready

  // ---- Leaps
  LeapArc::Grab PlanLeap(const BoundEnemyDevour& prey) const;
  Vec3 CatchPoint(const BoundEnemyDevour& prey) const;
  Vec3 LeapWay() const;
  void BeginLeap(BoundEnemyDevour& prey);
  void StepLeap();
  void MoveAlong(const Leap& leap, float s);
  void Grab(const Leap& leap, float s);
  float LeapEnd(const LeapArc& arc) const;

  // ---- Patrol (OrcaLeapDevourPatrol.cpp)
  bool ChargesFromHiding() const { return chargeDistance > 0 && LengthSquared(Flat(strikeAxis)) > 1e-6f; }
  SwimPhase AfterMeal() const { return ChargesFromHiding() ? SwimPhase::HideAfterLeap : SwimPhase::Patrol; }
  void BeginPatrol();
  void StepPatrol(float dt);
  void SwimOnAfterLeap();
  void PickPrey();
  void HideToCharge(float dt);
  void Charge(float dt);
  void HideAfterLeap(float dt);
  void SwimRoute(float dt);
  void ComeUpAtRoute();
  bool HasEatenAll() const;
  Vec3 RouteGoal() const;

  OrcaSwimmer animal_{*this};
  OrcaBeachLanding landing_{*this, animal_};
  std::queue<Pending> queue_;
  std::vector<Hop> hops_;
  std::unordered_set<Ref<BoundEnemyDevour>> held_, taken_;
  std::optional<Leap> leap_;
  Ref<BoundEnemyDevour> approached_;
  bool isApproaching_ = false;
  float approachStartTime_ = 0;  // game time
  SwimPhase phase_ = SwimPhase::Patrol;
  bool towardB_ = true;
  Vec3 leapVelocity_{};  // m/s, of the mouth at last
};

}  // namespace Doduva
