// What lies behind somebody who hides, worked out from the level: a wall, the ground or the sky, its light and colour.
// For tools that paint hiding places beforehand; the game itself takes the picture behind him.
//
// Colours are linear. Planes are a point and a unit normal; texture maps are u = x·a + z·b + c, one row for u, one for
// v.
#pragma once

#include <optional>
#include <span>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

class CamoBackgroundMath {
 public:
  // ---- Which surface a look from the camera through the body meets
  enum class Layer : int { BackPlane = 0, Ground = 1, Sky = 2 };
  struct Surface {
    Layer layer = Layer::Sky;
    float t = -1;  // along the ray; −1 for the sky
  };
  static float RayPlaneT(Vec3 origin, Vec3 dir, Vec3 planePos, Vec3 planeN);  // −1: it never gets there
  static Surface SelectLayer(float tBack, float tGround, float tMax);
  static Surface SelectLayerBounded(float tBack, bool backInRect, float tGround, float tMax);
  static bool PointInBackRect(Vec3 hit, Vec4 rect);  // left, right, bottom, top; an empty one has no bounds

  // ---- Its colour
  static Color EvaluateSkyGradient(Vec3 dir, Vec3 up, Color c1, Color c2, float exponent, float intensity);
  static Color LambertLit(Color albedo, Vec3 normal, Vec3 lightDir, Color lightColor, Color ambient, float lightScale);
  static Color AreaWeightedAverage(std::span<const Color> colors, std::span<const float> weights, Color fallback);
  static float AreaWeightedVariance(std::span<const Color> colors, std::span<const float> weights, Color mean);

  // ---- Its mesh
  static Vec3 TriangleNormal(Vec3 a, Vec3 b, Vec3 c);  // zero when it has no area
  static float TriangleArea(Vec3 a, Vec3 b, Vec3 c);
  static bool TriangleFacesDirection(Vec3 a, Vec3 b, Vec3 c, Vec3 facing, float minDot);
  static float BandOverlapFraction(float triMinY, float triMaxY, float bandMinY, float bandMaxY);

  // ---- The ground's texture
  struct UvMap {
    Vec3 u{}, v{};
    Vec2 At(Vec3 worldPos) const;
  };
  static std::optional<UvMap> SolvePlanarUvTransform(const Vec3 (&points)[3], const Vec2 (&uvs)[3]);
  static UvMap FoldScaleOffset(const UvMap& map, Vec4 scaleOffset);  // as a material tiles and shifts it

  // ---- Room on the screen
  static float VisibleHalfWidth(float depth, float tanHalfFov, float aspect);
  static float MaxSafeAbsX(float depth, float tanHalfFov, float aspect, float safeFraction, float bodyRadius);
};

}  // namespace Doduva
