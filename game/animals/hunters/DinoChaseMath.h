// Where people run who flee round a circle, each at his own angle ahead of the dinosaur. Angles are radians about the
// circle's centre, from +x toward +z; lengths metres.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

class DinoChaseMath {
 public:
  static float WrapRad(float a);  // to −π..π
  static Vec3 PointOnCircle(Vec3 center, float radius, float azimuth);
  static float SlotAngle(float dinoAngle, float offset, bool clockwise);
  static float SlotErrorArcMeters(float slotAngle, float enemyAzimuth, float radius, bool clockwise);  // > 0: he lags
  // Times his plain speed, so that he keeps his place.
  static float SpeedServoMultiplier(float dinoAngularSpeed, float radius, float baseSpeed, float errorArc, float kp,
                                    float min, float max);
  // He cuts corners toward what he runs after, so that has to lie further out.
  static float CorrectedCarrotRadius(float circleRadius, float enemyRadius, float gain, float maxOutward);
  static Vec3 CarrotPosition(Vec3 center, float radius, float enemyAzimuth, float leadArc, bool clockwise);
};

}  // namespace Doduva
