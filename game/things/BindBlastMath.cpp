/*
 * Joins a level outward push and a lift, then weakens both by the full distance: 2 m from the
 * centre with radius 8 leaves 0.75.
 */
#include "game/things/BindBlastMath.h"

namespace Doduva::Bola {

Vec3 BindBlastMath::Velocity(Vec3 center, Vec3 point, float radius, float speed, float upSpeed,
                             Vec3 fallbackHorizontal) {
  constexpr float Straight = 1e-6f;  // m²
  Vec3 way = Flat(point - center);
  if (LengthSquared(way) < Straight) way = Flat(fallbackHorizontal);
  if (LengthSquared(way) < Straight) way = Forward;
  return Falloff(Distance(point, center), radius) * (Normalize(way) * speed + Up * upSpeed);
}

}  // namespace Doduva::Bola
