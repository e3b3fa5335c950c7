// Whom a jet of water hits, and how hard.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class WaterJetMath {
 public:
  // 0..1, less farther away; 0 outside the cone.
  static float ConeWeight(Vec3 origin, Vec3 dir, Vec3 target, float range, float cosHalfAngle) {
    const Vec3 way = target - origin;
    const float distance = Length(way);
    if (range <= 0 || distance > range) return 0;
    if (distance <= 1e-4f) return 1;
    return Dot(way / distance, DirectionOr(dir, Zero)) < cosHalfAngle ? 0 : 1 - distance / range;
  }
};

}  // namespace Doduva::Bola
