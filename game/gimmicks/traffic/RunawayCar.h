// A parked car that drives off at green with a smoking exhaust, and rolls to a stop further down the street.
#pragma once

#include "game/gimmicks/traffic/ITrafficSignalListener.h"
#include "game/gimmicks/traffic/StreetCar.h"

namespace Doduva {

class RunawayCar : public StreetCar, public ITrafficSignalListener {
 public:
  float runSpeed = 8;                // m/s
  float acceleration = 20;           // m/s²
  float driveSeconds = 3;            // then it coasts
  float coastDamping = 0.6f;         // 1/s
  float stopDistance = 22;           // m from where it stood
  float turnDegreesPerSecond = 120;  // back to its heading
  Ref<SceneObject> exhaust;
  Ref<SceneObject> smokePrefab;
  float smokeScale = 0.6f;
  float smokeLingerSeconds = 1.5f;  // after it has stopped
  FIELDS_AFTER(StreetCar, runSpeed, acceleration, driveSeconds, coastDamping, stopDistance, turnDegreesPerSecond,
               exhaust, smokePrefab, smokeScale, smokeLingerSeconds)

  bool Stopped() const { return stopped_; }
  bool Smoking() const { return static_cast<bool>(smokeFx_); }

  void Depart();  // once
  void OnSignalPhase(bool green) override {
    if (green) Depart();
  }
  void OnBolaObstacleHit(const Strike& strike) override;
  bool OwnsObstacleImpulse() const override;  // without CarBlastAnyBola bolas only push it
  void OnDisable() override { StopSmoke(); }

 protected:
  const CarBurst& Burst() const override;
  Vec3 Heading() const override { return heading_; }
  void Drive(float dt) override;
  void Launch(const Strike& strike) override;
  void OnExplode() override { StopSmoke(); }

 private:
  void Smoke();
  void StopSmoke();
  void Stop();

  bool stopped_ = false;
  float departTime_ = 0;  // s of game time
  Vec3 departPosition_{}, heading_{0, 0, 1};
  Ref<SceneObject> smokeFx_;
};

}  // namespace Doduva
