// Planned rides: curves, speeds, how riders make room for each other, and how a bicycle falls over.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

class BicycleChoreoMath {
 public:
  // From b to c, 0..1, without loops however far apart the four are.
  static Vec3 CatmullRom(Vec3 a, Vec3 b, Vec3 c, Vec3 d, float t);

  // ---- m/s
  static float BrakeCap(float endSpeed, float deceleration, float remaining);   // that still brakes on so many metres
  static float CornerSpeed(float turnDeg, float cruiseSpeed, float slowSpeed);  // slow where the way turns back

  // ---- Degrees, so many seconds after it began
  static float WobbleRollDeg(float elapsed, float duration, float startDeg, float endDeg, float hz);
  static float ToppleRollDeg(float elapsed, float duration, float startDeg, float endDeg);

  // ---- For a rider who comes closer than the radius
  static Vec3 AvoidOffset(Vec3 me, Vec3 forward, Vec3 other, float radius, float maxOffset);     // m to the side
  static float AvoidBrakeScale(Vec3 me, Vec3 forward, Vec3 other, float radius, float coneDeg);  // factor of the speed

  static float SegmentDistanceXZ(Vec3 a0, Vec3 a1, Vec3 b0, Vec3 b1);  // 0 where they cross, whatever the heights
};

}  // namespace Doduva
