// How large a splash is, by how big and how fast the thing is that falls in.
#pragma once

#include <cmath>
#include <vector>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

class WaterEntrySplashMath {
 public:
  static constexpr int StageCount = 4;  // chapu, zabun, dobon, bashan

  struct Size {
    int stage = 0;
    float progress = 0;  // 0..1 within it
  };

  static float EffectiveRadius(Vec3 boxSize) {  // m
    return (std::abs(boxSize.x) + std::abs(boxSize.y) + std::abs(boxSize.z)) / 6;
  }
  // m/s; what comes in flat only skims the water.
  static float ImpactSpeed(Vec3 velocity, float horizontalWeight) {
    return std::sqrt(velocity.y * velocity.y + Clamp01(horizontalWeight) * LengthSquared(Flat(velocity)));
  }
  static float Energy(float radius, float speed, float radiusExponent) {
    return std::pow(radius, radiusExponent) * speed * speed;
  }
  // Each threshold begins the next stage; the last one ends at topEnergy.
  static Size SizeOf(float energy, const std::vector<float>& thresholds, float topEnergy);
  // 0 straight down, 1 flat.
  static float Obliquity(Vec3 velocity) {
    const float level = Length(Flat(velocity));
    return level < 1e-4f ? 0 : 1 - std::atan2(std::abs(velocity.y), level) / (Pi / 2);
  }
};

}  // namespace Doduva
