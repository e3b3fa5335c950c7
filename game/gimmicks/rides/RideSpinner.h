// The turning part of a fairground ride: a platform, a big wheel, a tea cup. What hangs from it stays upright and
// swings, what stands on it may bob up and down as the horses of a carousel do.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "game/gimmicks/towers/ISpinningRide.h"

namespace Doduva {

class RideSpinner : public Component, public ISpinningRide {
 public:
  static constexpr bool Single = true;
  static constexpr int Order = -50;  // riders follow what has turned

  Ref<SceneObject> rotor;                         // its own object unless set
  Vec3 localAxis{0, 1, 0};                        // of the rotor as it stood at first
  float degPerSecond = 12;                        // clockwise seen from above
  std::vector<Ref<SceneObject>> uprightChildren;  // gondolas
  float swingAmplitudeDeg = 4, swingPeriodSeconds = 2.6f;
  std::vector<Ref<SceneObject>> bobbers;  // horses; every second one goes up while the others go down
  float bobAmplitude = 0.25f;             // m
  float bobCyclesPerTurn = 3;
  float speedRampPerSecond = 3;  // of the multiplier
  FIELDS(rotor, localAxis, degPerSecond, uprightChildren, swingAmplitudeDeg, swingPeriodSeconds, bobbers, bobAmplitude,
         bobCyclesPerTurn, speedRampPerSecond)

  void SetSpeedMultiplier(float multiplier) { target_ = std::max(multiplier, 0.0f); }  // it gets there by and by
  void SetSpeedMultiplierImmediate(float multiplier) { multiplier_ = target_ = std::max(multiplier, 0.0f); }
  float CurrentDegPerSecond() const { return degPerSecond * multiplier_; }
  float TargetSpeedMultiplier() const { return target_; }
  Vec3 WorldAngularVelocity() const override;

  static float SwingAngle(float time, float amplitudeDeg, float periodSeconds, float phaseDeg);
  static float BobOffset(float rotorAngleDeg, float amplitude, float cyclesPerTurn, float phaseDeg);

  void OnCreate() override;
  void OnFrame() override;

 private:
  float angleDeg_ = 0, multiplier_ = 1, target_ = 1;
  Quat rotorRest_;                // in its parent
  std::vector<Quat> upright_;     // in the world
  std::vector<Vec3> bobberRest_;  // in their parents
};

}  // namespace Doduva
