/*
 * Bends a glance as it enters the ice, and fades the edges of lines.
 */
#include "game/gimmicks/rink/RinkIceMath.h"

namespace Doduva {

Vec2 RinkIceMath::RefractedLineOffset(Vec3 toCamera, float ior, float depth) {
  if (LengthSquared(toCamera) < 1e-12f) return {0, 0};
  const Vec3 v = Normalize(toCamera);
  const float eta = 1 / std::max(ior, 1.0f), k = 1 - eta * eta * (1 - v.y * v.y);
  // Snell's law with Up as the normal.
  const Vec3 ray = k < 0 ? Zero : Up * (eta * v.y - std::sqrt(k)) - v * eta;
  return Vec2(ray.x, ray.z) * (depth / std::max(-ray.y, MinDownward));
}

float RinkIceMath::LineCoverage(float distance, float halfWidth, float softness) {
  const float soft = std::max(softness, 1e-4f);
  // Just at halfWidth the coverage is 0.5; it fades over softness to either side.
  return 1 - SmoothStep01((std::abs(distance) - (halfWidth - soft)) / (2 * soft));
}

}  // namespace Doduva
