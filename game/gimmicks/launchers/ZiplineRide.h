// A wire between two poles, and somebody who rides down it, hanging from a trolley. He lets go when a rope hits him;
// electricity runs along the wire to him, and wind has the trolley stop and him swing, until he is blown off.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/IElementFieldListener.h"
#include "game/elements/IElementFlightListener.h"
#include "game/gimmicks/Passenger.h"
#include "game/gimmicks/SparkTrain.h"

namespace Engine {
class LineRenderer;
}
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class ZiplineRide : public Component, public Bola::IElementFieldListener, public Bola::IElementFlightListener {
 public:
  using Person = Bola::RagdollBindable;
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;
  enum class ZapPhase : int { None, Running, Holding, Done };
  static constexpr int Order = -10;

  Ref<SceneObject> wireStart, wireEnd;  // the tops of its poles
  Ref<LineRenderer> wireLine;
  float loadedSag = 0.25f;  // m, below the trolley halfway
  Ref<SceneObject> trolley, hanger;
  float gripDrop = 0.45f;    // m from the wire to the bar
  float hangLength = 2.05f;  // m, of the pendulum that he is
  Ref<Person> rider;

  float startDelay = 1.2f;       // s
  float dragK = 0.25f;           // 1/m: the speed where it ends is √(g · slope / drag)
  float stopperDistance = 0.6f;  // m before the second pole: he swings on there
  float brakeDistance = 0.6f;    // m before the stopper
  float stopperRebound = 0.2f;   // of its speed
  float swingDamping = 0.6f;     // 1/s

  float zapSweepRadius = 0.6f, zapPointRadius = 1.2f;  // m from the wire: flying by, and binding or landing
  float sparkSpeed = 8, sparkSpacing = 0.5f;           // m/s, m
  Ref<SceneObject> sparkFx;
  float sparkScale = 0.45f, sparkLifetime = 1.2f;  // lifetime in s
  float zapHoldSeconds = 0.6f;                     // that he still holds on

  float windRadius = 2.5f;      // m from the wire
  float windBrake = 5;          // m/s²
  float windSideAccel = 14;     // m/s², of a gust right beside him,
  float windFalloffMin = 0.4f;  // and this share of it at the radius
  float gustSeconds = 1.4f;
  float blowOffDegrees = 55;              // swinging further aside, he lets go
  float blowOffSpeed = 8, blowOffUp = 3;  // m/s
  float forfeitDelay = 0.9f;              // s
  Ref<SceneObject> gustFx;
  FIELDS(wireStart, wireEnd, wireLine, loadedSag, trolley, hanger, gripDrop, hangLength, rider, startDelay, dragK,
         stopperDistance, brakeDistance, stopperRebound, swingDamping, zapSweepRadius, zapPointRadius, sparkSpeed,
         sparkSpacing, sparkFx, sparkScale, sparkLifetime, zapHoldSeconds, windRadius, windBrake, windSideAccel,
         windFalloffMin, gustSeconds, blowOffDegrees, blowOffSpeed, blowOffUp, forfeitDelay, gustFx)

  float Distance() const { return along_; }  // m from the wire's start
  float Speed() const { return speed_; }     // m/s
  bool HasArrived() const { return arrived_; }
  bool IsRiding() { return passenger_.Rides(); }
  bool BlownOff() const { return blownOff_; }
  ZapPhase Zap() const { return zap_; }

  void Gust(Vec3 point);
  bool StartZap(Vec3 point, const Element& element);

  static Vec3 WirePoint(Vec3 a, Vec3 b, float share, float sag);
  static float WindStrength(float distance, float radius, float least);

  void OnElementReached(Vec3 point, const Element& element) override { React(point, element); }
  void OnElementFlightSweep(Bola::BolaView& bola, Vec3 from, Vec3 to, const Element& element) override;

  void OnEnable() override;
  void OnStart() override;
  void OnPhysicsStep() override;
  void OnLateFrame() override;
  void OnDisable() override;

 private:
  float WireLength() const;
  float StopperAt() const { return std::max(WireLength() - stopperDistance, 0.0f); }
  Vec3 WireDirection() const;
  Vec3 FlatForward() const;
  Vec3 Side() const { return Cross(Up, FlatForward()); }
  Vec3 TrolleyPoint() const;
  Vec3 DrawnWirePoint(float along) const;

  void React(Vec3 point, const Element& element);
  void Slide(float dt);
  void Brake(float before, float dt);
  void Swing(float pushed, float dt);
  void FallInRope();
  void LetGo(Vec3 push, float tumbleDegPerSecond);
  void BlowOff();
  void RunSparks(float dt);
  void AddSpark(Vec3 at, float time);
  void ShockRider();

  Passenger passenger_;
  Quat facing_;                  // the rider's
  float along_ = 0, speed_ = 0;  // m, m/s
  float startTime_ = 0;          // s of game time
  bool stalled_ = false, arrived_ = false, released_ = false, blownOff_ = false;
  float swingAlong_ = 0, alongSpeed_ = 0, swingSide_ = 0, sideSpeed_ = 0;  // rad, rad/s

  float gustAccel_ = 0, gustUntil_ = -1, gustSince_ = -99;  // m/s², s of game time

  ZapPhase zap_ = ZapPhase::None;
  Element zapElement_;
  int zapEventId_ = 0, litSparks_ = 0;
  float sparksFrom_ = 0;              // s of game time: until then they climb a pole
  float front_ = 0, sinceSpark_ = 0;  // m along the wire
  SparkTrain sparks_;
};

}  // namespace Doduva
