/*
 * Works out the arc that a spinning weight leaves behind it. SweepDegrees gives its length, and a
 * 0 from there makes BuildTrailingArc refuse.
 */
#include "game/elements/fire/FireSpinArcMath.h"

namespace Doduva::Bola {

float FireSpinArcMath::SweepDegrees(float omegaRadPerSec, float arcSeconds, float maxDegrees, float minDegrees) {
  if (arcSeconds <= 0 || maxDegrees <= 0) return 0;
  // 10 rad/s over 0.2 s are 2 rad, about 115°.
  const float sweep = std::min(std::abs(omegaRadPerSec) * arcSeconds * RadToDeg, maxDegrees);
  return sweep < minDegrees ? 0 : sweep;
}

bool FireSpinArcMath::BuildTrailingArc(Vec3 center, Vec3 weight, Vec3 axis, float omegaRadPerSec, float sweepDegrees,
                                       std::span<Vec3> points) {
  const Vec3 arm = weight - center;
  if (points.size() < 2 || omegaRadPerSec == 0 || sweepDegrees <= 0 || LengthSquared(axis) < 1e-8f ||
      LengthSquared(arm) < 1e-8f)
    return false;
  // Turns against the spin, so the first point lies on the weight and the last a full sweep behind
  // it.
  const float step = (omegaRadPerSec > 0 ? -sweepDegrees : sweepDegrees) / static_cast<float>(points.size() - 1);
  for (std::size_t i = 0; i < points.size(); ++i)
    points[i] = center + AngleAxis(step * static_cast<float>(i), Normalize(axis)) * arm;
  return true;
}

}  // namespace Doduva::Bola
