/*
 * Builds and compares the orientations of effects that lie on a surface; the comparison takes the
 * world-space turn from b to a and asks whether its axis is vertical, either up or down.
 */
#include "game/levels/floor/FloorFxRotation.h"

#include "engine/base/Random.h"

namespace Doduva {

Quat FloorFxRotation::ComposeAroundNormal(Vec3 normal, float spin) {
  return LengthSquared(normal) > 1e-6f ? AngleAxis(spin, normal) * LookRotation(normal) : Quat();
}

float FloorFxRotation::RandomYaw() { return Random::Range(0.0f, 360.0f); }

bool FloorFxRotation::DiffersOnlyByWorldYaw(Quat a, Quat b, float toleranceDeg) {
  float degrees = 0;
  Vec3 axis;
  ToAngleAxis(a * Inverse(b), degrees, axis);
  // A turn close to 0 or 360 degrees has no dependable axis, so it counts as no difference.
  if (degrees <= toleranceDeg || degrees >= 360 - toleranceDeg || LengthSquared(axis) <= 1e-6f) return true;
  return std::abs(Dot(Normalize(axis), Up)) >= std::cos(toleranceDeg * DegToRad);
}

}  // namespace Doduva
