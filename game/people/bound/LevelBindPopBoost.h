// Lets everybody in a level hop higher when bound, and be thrown over toward one point: off a roof, into a pool.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {

class LevelBindPopBoost : public Component {
 public:
  float bindPopUpSpeed = 5.5f;             // m/s: people land a good metre later
  float bindPopSupportHoldSeconds = 0.3f;  // s after the hop in which nobody can stand, at least
  float bindPopTumbleDeg = 90;             // deg/s, of a random twist
  float clusterRollUpSpeed = 5.5f;         // m/s, of bundles without a pillar
  Ref<SceneObject> leanTarget;             // they fall toward it
  float leanSpeed = 1.5f;                  // m/s of people bound alone
  float clusterLeanSpeed = 0;              // m/s of bundles without a pillar toward it
  float leanSpinDeg = 80;                  // deg/s; more makes somersaults, less than 0 lands them on their backs
  FIELDS(bindPopUpSpeed, bindPopSupportHoldSeconds, bindPopTumbleDeg, clusterRollUpSpeed, leanTarget, leanSpeed,
         clusterLeanSpeed, leanSpinDeg)

  // Directions lie on the ground and are unit or zero. A body leans by turning about up × direction, head first.
  static Vec3 LeanDirection(Vec3 from, Vec3 target);
  static Vec3 LeanSpin(Vec3 direction, float spinDegPerSec);  // rad/s
  // What a body lacks to turn at that speed.
  static Vec3 LeanSpinCorrection(Vec3 direction, float spinDegPerSec, Vec3 currentAngularVelocity);
  static Vec3 WithoutLeanAxis(Vec3 spin, Vec3 direction);
};

}  // namespace Doduva::Bola
