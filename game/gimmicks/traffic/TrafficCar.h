// A car that keeps to its lane. It stops before the line while the lights are red, and behind the car ahead.
#pragma once

#include "game/elements/fire/ignition/IExternallyIgnitable.h"
#include "game/elements/fire/ignition/IIgnitionExplosionSource.h"
#include "game/elements/fire/ignition/IInstantDetonatable.h"
#include "game/gimmicks/traffic/StreetCar.h"
#include "game/gimmicks/traffic/TrafficLane.h"

namespace Doduva {

struct TrafficCarSettings : CarBurst {
  float runSpeed = 7;                // m/s
  float acceleration = 20;           // m/s², well above what the road's friction takes
  float deceleration = 12;           // m/s²
  float stopLineMargin = 0.4f;       // m before the line
  float minGap = 1.2f;               // m to the car ahead, from bumper to bumper
  float carLength = 3.3f;            // m
  float turnDegreesPerSecond = 180;  // back to its lane's heading
  float laneKeepGain = 2;            // 1/s: how fast it comes back to the middle,
  float laneKeepMaxSpeed = 1.5f;     // m/s at most
  float hitSpeed = 8,
        hitUpSpeed = 4;  // m/s when a bola strikes it; its CarBlastConfig counts where CarBlastAnyBola is on
  float hitSpinRadPerSec = 10;
  float curbX = 2.05f;  // m from the street's middle: who stands further out is safe
  FIELDS_AFTER(CarBurst, runSpeed, acceleration, deceleration, stopLineMargin, minGap, carLength, turnDegreesPerSecond,
               laneKeepGain, laneKeepMaxSpeed, hitSpeed, hitUpSpeed, hitSpinRadPerSec, curbX)
};

class TrafficCar : public StreetCar,
                   public TrafficCarSettings,
                   public Bola::IExternallyIgnitable,
                   public Bola::IInstantDetonatable,
                   public Bola::IIgnitionExplosionSource {
 public:
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;

  template <class Visitor>
  void VisitFields(Visitor& visitor) {
    StreetCar::VisitFields(visitor);
    TrafficCarSettings::VisitFields(visitor);
  }

  static PerRun<Event<TrafficCar&>> Began;

  void Begin(const TrafficLane& lane, SceneObject& street, TrafficCar* carAhead, bool isGreen);
  void SetGreen(bool isGreen) { isGreen_ = isGreen; }
  bool PassedStopLine() const { return hasPassedLine_; }
  Vec3 LanePosition() const { return InStreet(Middle()); }
  Vec3 InStreet(Vec3 point) const { return street_ ? street_->PointToLocal(point) : point; }

  static float AllowedSpeed(float distanceToStop, float runSpeed, float deceleration);  // m/s, to stop in so many m

  bool OwnsObstacleImpulse() const override { return true; }
  bool CanIgnite() const override { return IsActiveAndEnabled() && !HasExploded(); }
  Vec3 IgnitePoint() const override { return Middle(); }
  bool TryIgniteExternally(const Element& element) override { return TryDetonateNow(element); }
  bool TryDetonateNow(const Element& element) override;
  Event<Vec3>& Exploded() override { return exploded_; }

 protected:
  const CarBurst& Burst() const override { return *this; }
  Vec3 Heading() const override;
  void Drive(float dt) override;
  void Launch(const Strike& strike) override;
  bool IsOutOfReach(const Person& person) const override;

 private:
  float FreeWay(float z) const;  // m

  TrafficLane lane_;
  Ref<SceneObject> street_;
  Ref<TrafficCar> ahead_;
  bool isGreen_ = false, hasPassedLine_ = false;
  Event<Vec3> exploded_;
};

}  // namespace Doduva
