/*
 * Works out places on the circle and the pace that keeps people in them. Both ways round share the
 * formulas: clockwise flips the sign of an offset, a lead or an error.
 */
#include "game/animals/hunters/DinoChaseMath.h"

namespace Doduva {

float DinoChaseMath::WrapRad(float a) { return std::remainder(a, 2 * Pi); }

Vec3 DinoChaseMath::PointOnCircle(Vec3 center, float radius, float azimuth) {
  return center + Vec3(std::cos(azimuth), 0, std::sin(azimuth)) * radius;
}

float DinoChaseMath::SlotAngle(float dinoAngle, float offset, bool clockwise) {
  return WrapRad(dinoAngle + (clockwise ? -offset : offset));
}

float DinoChaseMath::SlotErrorArcMeters(float slotAngle, float enemyAzimuth, float radius, bool clockwise) {
  const float ahead = WrapRad(slotAngle - enemyAzimuth) * radius;
  return clockwise ? -ahead : ahead;
}

// A dinosaur at 0.5 rad/s on 4 m and a plain speed of 2 give 1; a lag of 1 m with kp 0.25 makes
// that 1.25.
float DinoChaseMath::SpeedServoMultiplier(float dinoAngularSpeed, float radius, float baseSpeed, float errorArc,
                                          float kp, float min, float max) {
  if (baseSpeed <= 1e-4f) return min;
  return std::clamp(std::abs(dinoAngularSpeed) * radius / baseSpeed * (1 + errorArc * kp), min, max);
}

// For a circle of 6 m, gain 1.5 and 0.8 outward, somebody at 5.8 gets 6.3, at 5 the limit of 6.8,
// and outside the circle 6.
float DinoChaseMath::CorrectedCarrotRadius(float circleRadius, float enemyRadius, float gain, float maxOutward) {
  return std::clamp(circleRadius + (circleRadius - enemyRadius) * gain, circleRadius,
                    circleRadius + std::max(maxOutward, 0.0f));
}

Vec3 DinoChaseMath::CarrotPosition(Vec3 center, float radius, float enemyAzimuth, float leadArc, bool clockwise) {
  const float lead = radius > 1e-4f ? leadArc / radius : 0;
  return PointOnCircle(center, radius, enemyAzimuth + (clockwise ? -lead : lead));
}

}  // namespace Doduva
