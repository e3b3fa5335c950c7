// How clear ice looks: the optics that the shader Doduva/RinkIce draws by.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

class RinkIceMath {
 public:
  static constexpr float IceIor = 1.31f;
  static constexpr float MinDownward = 0.05f;  // of a unit vector: flat glances don't see endlessly far

  // Across the ice, m: how far from where one looks a line shows that lies so deep.
  static Vec2 RefractedLineOffset(Vec3 toCamera, float ior, float depth);
  static float LineSoftness(float depth, float blurPerDepth, float antialiasing) {
    return std::max(antialiasing, 0.0f) + std::max(depth, 0.0f) * std::max(blurPerDepth, 0.0f);
  }
  static float LineCoverage(float distance, float halfWidth, float softness);  // 1 in its middle
  static float SmoothStep(float edge0, float edge1, float x) { return SmoothStep01(InverseLerp(edge0, edge1, x)); }
  static float Fresnel(float nDotV, float f0, float power, float max) {
    return std::min(max, f0 + (1 - f0) * std::pow(1 - Clamp01(nDotV), power));
  }
};

}  // namespace Doduva
