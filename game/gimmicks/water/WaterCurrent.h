// Beside a WaterBody: its water runs in one direction, or turns round a whirlpool. It carries loose things and whoever
// is bound in it, and where it is strong enough it takes people off their feet, who are then out of play. Each water
// has only one thing that floats people: this one, Buoyancy or a RagdollSurfaceFloat.
//
// A wind bola that lands in a whirlpool strengthens it for a while; ice stops the water.
#pragma once

#include <memory>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "engine/picture/Renderer.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"
#include "game/gimmicks/water/WaterBody.h"
#include "game/gimmicks/water/WaterCurrentMath.h"

namespace Engine {
class AudioClip;
class Rigidbody;
}  // namespace Engine
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class FreezableWater;

enum class CurrentMode : int { Flow, Vortex };

class WaterCurrent : public Component, public Bola::IElementFieldListener {
 public:
  using Companions = With<WaterBody>;
  using Person = Bola::RagdollBindable;
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;
  static constexpr bool Single = true;

  CurrentMode mode = CurrentMode::Flow;

  // ---- A stream
  Vec3 flowDirection{0, 0, -1};
  float flowSpeed = 1.2f;         // m/s in its middle
  float bankSlowdown = 0.6f;      // 0..1 of it that is lost at the banks
  Ref<Renderer> surfaceRenderer;  // whose pattern runs with the water

  // ---- A whirlpool
  Vec3 vortexCenter{};                                             // in its object's space
  float coreRadius = 0.7f;                                         // m; inside, the water turns like a disc
  float swirlSpeed = 1.6f;                                         // m/s at the core's edge
  float inflowSpeed = 0.35f;                                       // m/s toward the middle
  float vortexHold = 0;                                            // 0..1: how well what floats keeps its circle
  bool clockwise = true;                                           // seen from above
  float funnelCore = 0.5f, funnelRadius = 2, funnelDepth = 0.35f;  // m, at strength 1
  float funnelMaxStrength = 1.4f;  // that deepens it; a deeper one would reach the bottom
  float funnelEase = 0.8f;         // 1/s: how fast it follows the strength
  float surfaceAlignTorque = 12;   // 1/s²: tilts what floats with the surface
  float windBoostMultiplier = 2.2f, windBoostSeconds = 4;
  float strikeVerticalMargin = 1;  // m above the water where a bola still lands in it

  // ---- What floats
  bool buoyancy = true;               // off for shallow water, where people would slide off the floor
  float targetDepth = -0.02f;         // m of a body's middle below the surface
  float stiffness = 85;               // 1/s²
  float damping = 9;                  // 1/s
  float maxAccel = 26;                // m/s²
  float waterDrag = 2.2f;             // 1/s toward the water's speed,
  float dragFullDepth = 0.25f;        // m from where the water has all of its hold
  float surfaceContactHeight = 0.2f;  // m above the surface where it begins to
  float angularWaterDrag = 3;         // 1/s
  float frozenHoldDrag = 8;           // 1/s, while it is ice
  float maxPropMass = 60;             // kg; heavier things stay where they are

  // ---- People
  bool floatBoundBodies = true;
  float boundFloatDelay = 0.6f;   // s after the bind, whose hop comes first
  float boundBodyLift = 0;        // m that they float higher than things
  float sweepStandingSpeed = 0;   // m/s at the feet that take somebody off them; 0: none does
  float sweepLaunchScale = 0.5f;  // of the water's speed, at once
  float sweepUpSpeed = 1;         // m/s
  float sweepSpinRadPerSec = 3;   // feet downstream
  std::shared_ptr<AudioClip> sweepScream;
  float sweepScreamVolume = 1;

  bool startActive = true;       // off: ordinary ground until Surge is called
  float startExternalScale = 1;  // 0: still water until SetExternalScale is called
  FIELDS(mode, flowDirection, flowSpeed, bankSlowdown, surfaceRenderer, vortexCenter, coreRadius, swirlSpeed,
         inflowSpeed, vortexHold, clockwise, funnelCore, funnelRadius, funnelDepth, funnelMaxStrength, funnelEase,
         surfaceAlignTorque, windBoostMultiplier, windBoostSeconds, strikeVerticalMargin, buoyancy, targetDepth,
         stiffness, damping, maxAccel, waterDrag, dragFullDepth, surfaceContactHeight, angularWaterDrag, frozenHoldDrag,
         maxPropMass, floatBoundBodies, boundFloatDelay, boundBodyLift, sweepStandingSpeed, sweepLaunchScale,
         sweepUpSpeed, sweepSpinRadPerSec, sweepScream, sweepScreamVolume, startActive, startExternalScale)

  // ---- What drives it
  void SetExternalScale(float strength, float size);  // size: of a whirlpool's core and funnel
  void Surge(float seconds);                          // begins at full strength and runs out; 0: never
  void AdoptBody(Person* person);                     // floats from now on, bound or not

  // ---- How it runs
  WaterBody& Water() const { return *Owner().Get<WaterBody>(); }
  float Strength() const;  // 1 as it is set, 0 still
  bool IsFrozen() const;
  Vec3 VelocityAt(Vec3 point) const;        // m/s
  float SurfaceHeightAt(Vec3 point) const;  // m in the world
  WaterFunnel Funnel() const;
  float FunnelScale() const { return funnelScale_; }  // its present depth, 1 as it is set
  Vec3 VortexCenterWorld() const { return Owner().PointToWorld(vortexCenter); }
  int FloatingCount() const { return static_cast<int>(floating_.size()); }  // people

  void OnElementReached(Vec3 point, const Element& element) override { TryBoost(point, element.get()); }

  void OnCreate() override;
  void OnEnable() override;
  void OnFrame() override;
  void OnPhysicsStep() override;
  void OnDisable() override;

 private:
  void TryBoost(Vec3 point, const Bola::BolaElementDefinition* element);
  void ShowFlow();
  void EaseFunnel();
  void FindBodies();
  void CarryProps();
  void AdoptBound();
  void SweepStanding();
  void CarryPeople();
  float Carry(Rigidbody& body, Vec3 at, float surfaceY) const;  // 0..1: how wet it is

  Ref<FreezableWater> freezable_;
  bool active_ = true;
  float externalScale_ = 1, externalSize_ = 1;
  float surgeStart_ = -1, surgeSeconds_ = 0;  // s of game time; below 0: none yet
  float boostUntil_ = -1;
  float funnelScale_ = 0, sizeNow_ = 1;
  float flowPhase_ = 0;  // m that it has run

  float nextSearchTime_ = 0;
  std::vector<Ref<Rigidbody>> props_;
  std::vector<Ref<Person>> people_;
  std::vector<Ref<Person>> floating_;
  std::unordered_map<Ref<Person>, float> boundSince_;  // s of game time, of those in the water
  std::unordered_set<Ref<Person>> swept_;
};

}  // namespace Doduva
