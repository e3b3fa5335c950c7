// An ellipse on the ground. Its angles are radians from the far end (+z) toward +x, of the circle that it was drawn
// from.
#pragma once

#include <optional>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

struct OvalCourse {
  Vec3 center{};
  float radiusX = 1, radiusZ = 1;  // m

  Vec3 PointAt(float angle) const;
  float AngleOf(Vec3 point) const;
  Vec3 TangentAt(float angle) const;                                // unit, toward larger angles
  float AngularSpeed(float speed, float angle) const;               // rad/s at so many m/s
  std::optional<float> ExitAngle(Vec3 from, Vec3 direction) const;  // where a way leaves it; none that misses it
};

}  // namespace Doduva
