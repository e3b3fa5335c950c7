/*
 * Converts between places and angles on an ellipse by treating it as a stretched circle, so equal
 * angles are not equal lengths of way.
 */
#include "game/animals/bicycles/OvalCourse.h"

namespace Doduva {

Vec3 OvalCourse::PointAt(float angle) const {
  return center + Vec3(radiusX * std::sin(angle), 0, radiusZ * std::cos(angle));
}

float OvalCourse::AngleOf(Vec3 point) const {
  constexpr float flat = 1e-4f;  // m
  const float x = std::abs(radiusX) > flat ? (point.x - center.x) / radiusX : 0;
  const float z = std::abs(radiusZ) > flat ? (point.z - center.z) / radiusZ : 1;
  return std::atan2(x, z);
}

Vec3 OvalCourse::TangentAt(float angle) const {
  return DirectionOr({radiusX * std::cos(angle), 0, -radiusZ * std::sin(angle)}, Forward);
}

float OvalCourse::AngularSpeed(float speed, float angle) const {
  // The hypot is metres per radian at this angle: with radii 1.18 and 3.9, 2.6 m/s gives 2.2 rad/s
  // at angle 0 but 0.67 a quarter turn on.
  return speed / std::max(std::hypot(radiusX * std::cos(angle), radiusZ * std::sin(angle)), 0.1f);
}

std::optional<float> OvalCourse::ExitAngle(Vec3 from, Vec3 direction) const {
  if (radiusX < 0.001f || radiusZ < 0.001f) return std::nullopt;
  // Divided by the radii, the ellipse becomes the unit circle, while t stays the same along the
  // way.
  const Vec2 start{(from.x - center.x) / radiusX, (from.z - center.z) / radiusZ};
  const Vec2 way{direction.x / radiusX, direction.z / radiusZ};
  const float a = LengthSquared(way), b = Dot(start, way);
  const float discriminant = b * b - a * (LengthSquared(start) - 1);
  if (a < 1e-9f || discriminant < 0) return std::nullopt;
  // The larger root is where the way leaves. From the centre along a unit +x with radii 2.85 and
  // 6, t is 2.85 and the angle a quarter turn.
  const float t = (std::sqrt(discriminant) - b) / a;
  if (t <= 0) return std::nullopt;
  const Vec2 exit = start + way * t;
  return std::atan2(exit.x, exit.y);
}

}  // namespace Doduva
