// What bites on an angler's line. It swims about until he is bound. A small one then leaps out of the water, is reeled
// in and flops about on the land beside him; a heavy one drags him into the sea.
#pragma once

#include <string>

#include "engine/animation/Animator.h"
#include "engine/core/Component.h"
#include "engine/physics/Rigidbody.h"
#include "game/Names.h"
#include "game/animals/fish/FishingMath.h"
#include "game/animals/fish/FlopMotion.h"
#include "game/animals/fish/HeavyCatch.h"
#include "game/gimmicks/PhysicsRope.h"
#include "game/gimmicks/water/IWaterConductor.h"
#include "game/gimmicks/water/IWaterShockReactor.h"
#include "game/gimmicks/water/splash/IOwnSplash.h"
#include "game/levels/clear/ILevelCompleteGate.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva {

class HookedFish : public Component,
                   public HeavyCatchSettings,
                   public Bola::ILevelCompleteGate,
                   public IWaterConductor,
                   public IWaterShockReactor,
                   public IOwnSplash {
 public:
  static constexpr bool Single = true;
  using Companions = With<Rigidbody>;

  Ref<Bola::RagdollBindable> fisherman;
  Ref<PhysicsRope> line;  // from rod to mouth; the one beside it unless set
  FishKind kind = FishKind::Small;
  Ref<SceneObject> swimCenter;              // of a heavy one's circles; where it begins unless set
  Ref<FlopMotion> fishFlop, fishermanFlop;  // once a small one has landed

  // ---- The water, m in the world
  float waterSurfaceY = -0.12f, waterFloorY = -1.25f;
  Vec3 shoreNormal{0, 0, 1};   // from land to sea
  float shoreDistance = 5.6f;  // of the shore along it

  // ---- Before he is bound. m, m/s
  float bobAmplitude = 0.06f, bobFrequency = 0.7f;       // small ones
  float idleCircleRadius = 0.9f, idleSwimSpeed = 0.35f;  // heavy ones,
  float idleSwimY = -0.35f;                              // so high that the fin shows
  float smallSwimRadius = 0.35f, smallSwimSpeed = 0.22f;
  float swimShoreClearance = 0.45f, swimSurfaceClearance = 0.25f, swimFloorClearance = 0.2f;

  // ---- A small one is reeled in. s, m, m/s
  float reelSeconds = 1.2f;
  float reelToLength = 0.5f;         // of the line; with a landing spot as far as that is from the rod
  Ref<SceneObject> landingSpot;      // on land; else it is let go at the rod
  float landingAccel = 12;           // m/s² toward it
  float landingReachRadius = 0.3f;   // from it, or
  float detachDistance = 0.7f;       // from the rod, it drops off the hook,
  float detachTimeout = 1.5f;        // or so long after it was reeled in
  float detachVelocityKeep = 0.25f;  // 0..1 of its speed
  float popUpSpeed = 2;
  float maxReelSpeed = 4;
  float breachAccel = 26;  // m/s² up until it is so far above the surface:
  float breachClearance = 0.35f;
  float landedDamping = 3, landedAngularDamping = 6;  // 1/s
  float smallShowSeconds = 3;                         // from the bind until the level goes on
  float turnDegPerSec = 120;

  // ---- Under current it floats up, belly first
  float shockSurfaceClearance = 0.1f, shockRiseSeconds = 0.7f, shockRollDegPerSec = 240;

  FIELDS_AFTER(HeavyCatchSettings, fisherman, line, kind, swimCenter, fishFlop, fishermanFlop, waterSurfaceY,
               waterFloorY, shoreNormal, shoreDistance, bobAmplitude, bobFrequency, idleCircleRadius, idleSwimSpeed,
               idleSwimY, smallSwimRadius, smallSwimSpeed, swimShoreClearance, swimSurfaceClearance, swimFloorClearance,
               reelSeconds, reelToLength, landingSpot, landingAccel, landingReachRadius, detachDistance, detachTimeout,
               detachVelocityKeep, popUpSpeed, maxReelSpeed, breachAccel, breachClearance, landedDamping,
               landedAngularDamping, smallShowSeconds, turnDegPerSec, shockSurfaceClearance, shockRiseSeconds,
               shockRollDegPerSec)

  // Whose line it hangs on, before it starts.
  void ConfigureFisherman(Bola::RagdollBindable* bindable, FlopMotion* flop, SceneObject* rodTip);

  bool IsGateOpen() const override { return gateOpen_; }
  float GateTimeoutSeconds() const override;
  Bola::RagdollBindable* ConductedBody(const Bounds& water) override;
  void OnWaterShock(const Bounds& water) override;
  bool SplashesFor(const Rigidbody& body) const override { return body.Owner().IsBelow(Owner()); }

  float WaterSurfaceY() const { return waterSurfaceY; }
  HookedFishPhase Phase() const { return phase_; }
  bool IsShockFloating() const { return shockFloat_; }

  // ---- For its HeavyCatch
  Rigidbody& Body() const { return *body_; }
  Vec3 CircleCenter() const { return circleCenter_; }
  float MouthForward() const { return mouthForward_; }  // m ahead of its middle
  float PhaseSeconds() const { return phaseTimer_; }
  bool Advance(FishingMath::PhaseSignals signals);  // true when a new phase begins
  void OpenGateAfter(float seconds) { gateCountdown_ = std::max(seconds, 0.01f); }
  void OpenGate() { gateOpen_ = true; }
  void Face(Vec3 direction, float degPerSec, float dt);
  void SetAttacks(bool attacks);

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnStart() override;
  void OnPhysicsStep() override;

 private:
  void TieLine();
  void TakeInSlack();  // as any good angler does
  void HandleFishermanBound(Bola::IBindable&);
  bool HasLostItsAngler() const;
  void Escape();
  void BeginCircle(Vec3 at);
  void Swim(float dt);
  void FloatBellyUp(float dt);
  void Reel(float dt);
  bool IsReeledIn() const;
  void Land();
  void SetSwims(bool swims);

  Ref<Rigidbody> body_;
  Ref<Animator> animator_;
  HeavyCatch heavy_{*this};
  HookedFishPhase phase_ = HookedFishPhase::Swimming;
  Vec3 basePosition_{}, circleCenter_{};
  float azimuth_ = 0;                   // rad
  float bobTime_ = 0, phaseTimer_ = 0;  // s
  float reelFrom_ = 1;                  // m of line
  float mouthForward_ = 0;
  float gateCountdown_ = -1;  // s; negative: none
  bool gateOpen_ = true;      // but while its show plays
  bool escaped_ = false;
  Ref<SceneObject> pendingRodTip_;

  bool shockFloat_ = false;
  float shockTimer_ = 0;
  Pose shockFrom_;
};

}  // namespace Doduva
