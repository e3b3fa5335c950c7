// A robot vacuum that tidies up whatever lies about: litter, which it swallows, and whoever is bound, whom it takes on
// a leash and drags round the room. Water drives it mad, a magnet pulls it off the floor.
//
// It wanders about a rectangle round the place where it starts. What it does besides stands in a class each: VacuumBag
// (litter), VacuumRush (whom it wants), VacuumLeashes (whom it has), VacuumRoute (where it drags them).
#pragma once

#include <memory>
#include <set>
#include <vector>

#include "engine/base/Random.h"
#include "engine/core/Component.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"
#include "game/gimmicks/vehicles/VacuumBag.h"
#include "game/gimmicks/vehicles/VacuumLeashes.h"
#include "game/gimmicks/vehicles/VacuumRoute.h"
#include "game/gimmicks/vehicles/VacuumRush.h"
#include "game/things/TrashCanBurst.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"

namespace Doduva {

class VacuumSettings : public SuctionSettings, public LeashSettings, public RushSettings, public RouteSettings {
 public:
  template <class Visitor>
  void VisitFields(Visitor& visitor) {
    SuctionSettings::VisitFields(visitor);
    LeashSettings::VisitFields(visitor);
    RushSettings::VisitFields(visitor);
    RouteSettings::VisitFields(visitor);
  }
};

class RobotVacuum : public Component,
                    public VacuumSettings,
                    public Bola::IElementFieldListener,
                    public Bola::IBolaObstacleHitReceiver {
 public:
  using Person = Bola::RagdollBindable;
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;
  static constexpr bool Single = true;
  using Companions = With<Rigidbody>;

  // ---- Driving
  float speed = 0.9f;  // m/s
  float turnDegreesPerSecond = 260;
  float bodyRadius = 0.21f, bodyHeight = 0.09f;  // m
  float probeDistance = 0.08f;                   // m ahead of it
  Vec2 arenaHalfExtents{1.8f, 2};                // m along the world's x and z
  float seekArenaReach = 0.8f;                   // m beyond somebody bound who lies outside
  int randomSeed = 0;                            // 0: another one every time

  // ---- The bound, when it bumps into them
  float pushSeconds = 1.2f;
  float outwardPushSeconds = 0.3f;                 // out of its arena, unless it is a bundle
  float toppleSpeed = 1.4f, toppleUpSpeed = 0.6f;  // m/s

  // ---- Dustbins
  bool toppleCans = false;
  float canToppleDegPerSecond = 260;
  float canTopplePush = 0.6f;  // m/s
  float canSpillTiltDeg = 55;  // so that its litter slides out
  float canSpillSpeedScale = 0.3f;
  float canSpillTimeout = 1.2f;  // s; it may lean on a wall

  // ---- Looks
  Ref<SceneObject> nozzle;  // in front, just above the floor; without one it only wanders
  std::vector<Ref<SceneObject>> sideBrushes;
  float brushDegreesPerSecond = 540;
  float rushBrushScale = 3;
  Ref<Renderer> statusLamp;
  Color lampNormal{0.2f, 1, 0.45f, 1}, lampRush{1, 0.72f, 0.08f, 1}, lampHaywire{1, 0.15f, 0.1f, 1};
  float lampBlinkHz = 6;

  // ---- Water
  float reactRadius = 2.2f;  // m over the floor
  float haywireSeconds = 5;
  float haywireSpeedMultiplier = 2.4f;
  float haywireWobbleDegrees = 320;  // degrees/s at most
  Ref<SceneObject> sparkFx;
  float sparkFxScale = 0.35f;
  Ref<SceneObject> splashFx;
  float splashFxScale = 0.5f;

  FIELDS_AFTER(VacuumSettings, speed, turnDegreesPerSecond, bodyRadius, bodyHeight, probeDistance, arenaHalfExtents,
               seekArenaReach, randomSeed, pushSeconds, outwardPushSeconds, toppleSpeed, toppleUpSpeed, toppleCans,
               canToppleDegPerSecond, canTopplePush, canSpillTiltDeg, canSpillSpeedScale, canSpillTimeout, nozzle,
               sideBrushes, brushDegreesPerSecond, rushBrushScale, statusLamp, lampNormal, lampRush, lampHaywire,
               lampBlinkHz, reactRadius, haywireSeconds, haywireSpeedMultiplier, haywireWobbleDegrees, sparkFx,
               sparkFxScale, splashFx, splashFxScale)

  VacuumBag bag{*this};
  VacuumLeashes leashes{*this};
  VacuumRush rush{*this};
  VacuumRoute route{*this};

  // ---- How it is
  bool Haywire() const;
  bool Stuck() const { return stuck_; }  // loose: it won't drive any more
  bool Turning() const { return turning_; }
  bool IsExcited() const { return leashes.Any() || rush.IsOn(); }
  bool SeekSteerAllowed() const;  // not just after a bounce
  float CurrentSpeed() const { return currentSpeed_; }
  int ToppledCount() const { return static_cast<int>(toppled_.size()); }
  int ToppledCanCount() const { return static_cast<int>(toppledCans_.size()); }
  Vec3 At() const { return body_ ? body_->Position() : Owner().Position(); }
  Vec3 Mouth() const { return (nozzle ? *nozzle : Owner()).Position(); }
  Vec3 Heading() const { return AngleAxis(yaw_, Up) * Forward; }
  Vec3 ArenaCenter() const { return arenaCenter_; }
  float FloorY() const { return arenaCenter_.y; }
  float Chance() const { return random_->Value(); }  // 0..1, from its own stream

  void GoHaywire();
  void ReleaseToPhysics();

  // ---- Rules by themselves. Halves of rectangles lie along x and z, angles are degrees.
  static bool IsInsideArena(Vec3 at, Vec3 center, Vec2 half);
  static Vec2 ArenaHalf(Vec2 half, float inset);
  static Vec2 ArenaReaching(Vec2 half, Vec3 center, Vec3 point, float reach);
  static float InwardYaw(Vec3 from, Vec3 center, float chance);
  static float BounceYaw(float yaw, float chance) { return Repeat(yaw + 100 + Clamp01(chance) * 160, 360); }
  static Vec3 ToppleDirection(Vec3 heading, Vec3 body, Vec3 center);  // never away from the centre

  void OnElementBindReaction(Bola::BolaView& bola, Vec3 point, const Element& element) override;
  void OnElementLanded(Bola::BolaView& bola, Vec3 point, const Element& element) override;
  void OnBolaObstacleHit(const Strike& strike) override;

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnPhysicsStep() override;
  void OnFrame() override;

 private:
  struct Can {
    Ref<Bola::TrashCanBurst> can;
    float since = 0;  // s of game time
  };

  void Scan();
  Vec2 Arena() const;
  void TurnOnTheSpot(float dt);
  void TurnTo(Vec3 point, float degrees);
  float Steer(Vec2 arena, float dt);  // gives the speed that it wants
  void Drive(Vec2 arena, float dt);
  void Bounce(float yaw);
  void Sputter();

  Collider* Probe(float distance) const;
  bool ShovesAside(const Collider& obstacle) const;
  bool PushesOn(Person* person, float dt);
  void Topple(const Collider& obstacle);
  void SpillCans();

  void HearOfWater(int shotId, Vec3 point, const Element& element);
  void ShowLamp();
  void SpinBrushes() const;

  Ref<Rigidbody> body_;
  std::unique_ptr<RandomStream> random_;
  Vec3 arenaCenter_{};
  float yaw_ = 0, targetYaw_ = 0;
  bool turning_ = false, bounced_ = false, stuck_ = false;
  float currentSpeed_ = 0;                                    // m/s
  float pushTimer_ = 0;                                       // s
  float nextScan_ = 0, seekPauseUntil_ = 0;                   // s of game time
  float haywireUntil_ = -1, nextWobble_ = 0, nextSpark_ = 0;  // likewise
  float wobbleRate_ = 0;                                      // degrees/s
  std::set<Ref<Person>> toppled_;
  std::vector<Can> tipping_;
  std::set<Ref<Bola::TrashCanBurst>> toppledCans_;
  int handledShotId_ = 0;
};

}  // namespace Doduva
