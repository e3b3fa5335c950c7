/*
 * Pure functions without shared state, for finding the surface behind a body, its colour and its
 * texture coordinates. RayPlaneT and SelectLayer share one convention: a distance of −1 is a miss,
 * and a look that meets neither plane ends in the sky. The averages and the variance go through
 * Mean, and the triangle tests rest on one cross product.
 */
#include "game/gimmicks/hiding/CamoBackgroundMath.h"

namespace Doduva {

namespace {

Vec3 Light(Color color) { return {color.r, color.g, color.b}; }
Color Opaque(Vec3 light) { return {light.x, light.y, light.z, 1}; }

// Of what lies in each area, by its size; none without any area.
template <class Value>
std::optional<Value> Mean(std::span<const Color> colors, std::span<const float> weights, auto&& valueOf) {
  // Spans of different lengths give no mean, which also keeps the loop from reading past the
  // shorter one.
  if (colors.size() != weights.size()) return std::nullopt;
  Value sum{};
  float total = 0;
  for (std::size_t i = 0; i < colors.size(); ++i) {
    // A negative weight counts as none, so it can't cancel the others.
    const float weight = std::max(weights[i], 0.0f);
    sum += valueOf(Light(colors[i])) * weight;
    total += weight;
  }
  return total >= 1e-6f ? std::optional(sum / total) : std::nullopt;
}

}  // namespace

// ---- Which surface ---------------------------------------------------------------------------------------

float CamoBackgroundMath::RayPlaneT(Vec3 origin, Vec3 dir, Vec3 planePos, Vec3 planeN) {
  const float approach = Dot(dir, planeN);
  // A ray almost parallel to the plane would divide by next to nothing.
  if (std::abs(approach) < 1e-5f) return -1;
  // Counted in lengths of dir. The sign of the normal cancels out, so the plane is met from either
  // side.
  const float t = Dot(planePos - origin, planeN) / approach;
  return t > 0 ? t : -1;
}

CamoBackgroundMath::Surface CamoBackgroundMath::SelectLayer(float tBack, float tGround, float tMax) {
  const auto isMet = [tMax](float t) { return t > 0 && t <= tMax; };
  // The nearer one wins, and the back plane wins a tie. With 8 for the back, 5 for the ground and
  // a tMax of 100 it is the ground; with −1 for the ground, the back.
  if (isMet(tBack) && (tBack <= tGround || !isMet(tGround))) return {Layer::BackPlane, tBack};
  return isMet(tGround) ? Surface{Layer::Ground, tGround} : Surface{};
}

CamoBackgroundMath::Surface CamoBackgroundMath::SelectLayerBounded(float tBack, bool backInRect, float tGround,
                                                                   float tMax) {
  // A hit beside the rectangle becomes a miss, so the ground can still be chosen.
  return SelectLayer(backInRect ? tBack : -1, tGround, tMax);
}

bool CamoBackgroundMath::PointInBackRect(Vec3 hit, Vec4 rect) {
  // Left and right alone decide whether the rectangle is empty. Its edges count as inside.
  return rect.x >= rect.y || (hit.x >= rect.x && hit.x <= rect.y && hit.y >= rect.z && hit.y <= rect.w);
}

// ---- Its colour ------------------------------------------------------------------------------------------

Color CamoBackgroundMath::EvaluateSkyGradient(Vec3 dir, Vec3 up, Color c1, Color c2, float exponent, float intensity) {
  // 0 straight down, 0.5 level, 1 straight up, given that up has unit length. With an exponent of
  // 1 a level look gets the middle of c1 and c2.
  const float height = Clamp01(0.5f + 0.5f * Dot(Normalize(dir), up));
  return Opaque(Lerp(Light(c1), Light(c2), std::pow(height, exponent)) * intensity);
}

Color CamoBackgroundMath::LambertLit(Color albedo, Vec3 normal, Vec3 lightDir, Color lightColor, Color ambient,
                                     float lightScale) {
  // lightDir points towards the light. A surface turned away from it keeps just the ambient part.
  const float facing = Clamp01(Dot(Normalize(normal), Normalize(lightDir)));
  return Opaque((Light(ambient) + Light(lightColor) * facing) * lightScale * Light(albedo));
}

Color CamoBackgroundMath::AreaWeightedAverage(std::span<const Color> colors, std::span<const float> weights,
                                              Color fallback) {
  const auto mean = Mean<Vec3>(colors, weights, [](Vec3 light) { return light; });
  return mean ? Opaque(*mean) : fallback;
}

// The mean squared distance from the given mean, summed over the three channels: black and white
// in equal shares around a grey of 0.5 give 0.75.
float CamoBackgroundMath::AreaWeightedVariance(std::span<const Color> colors, std::span<const float> weights,
                                               Color mean) {
  // Without usable weights the spread reads as huge, not as a uniform colour.
  constexpr float unknown = 1e6f;
  return Mean<float>(colors, weights, [&](Vec3 light) { return LengthSquared(light - Light(mean)); }).value_or(unknown);
}

// ---- Its mesh --------------------------------------------------------------------------------------------

Vec3 CamoBackgroundMath::TriangleNormal(Vec3 a, Vec3 b, Vec3 c) {
  const Vec3 normal = Cross(b - a, c - a);
  const float length = Length(normal);
  return length > 1e-8f ? normal / length : Zero;
}

float CamoBackgroundMath::TriangleArea(Vec3 a, Vec3 b, Vec3 c) { return Length(Cross(b - a, c - a)) * 0.5f; }

bool CamoBackgroundMath::TriangleFacesDirection(Vec3 a, Vec3 b, Vec3 c, Vec3 facing, float minDot) {
  const Vec3 normal = TriangleNormal(a, b, c);
  // The zero normal needs its own test: its dot product of 0 would pass any minDot up to 0.
  return normal != Zero && Dot(normal, Normalize(facing)) >= minDot;
}

float CamoBackgroundMath::BandOverlapFraction(float triMinY, float triMaxY, float bandMinY, float bandMaxY) {
  const float height = triMaxY - triMinY;
  // A level triangle has no height to divide by, so it is wholly in the band or out of it.
  if (height < 1e-5f) return triMinY >= bandMinY && triMinY <= bandMaxY ? 1.0f : 0.0f;
  // A share of the height, not of the area: 0 to 4 against a band of 1 to 2 gives 0.25. Without
  // overlap the difference is negative and clamps to 0.
  return Clamp01((std::min(triMaxY, bandMaxY) - std::max(triMinY, bandMinY)) / height);
}

// ---- The ground's texture --------------------------------------------------------------------------------

Vec2 CamoBackgroundMath::UvMap::At(Vec3 worldPos) const {
  const Vec3 place{worldPos.x, worldPos.z, 1};
  return {Dot(u, place), Dot(v, place)};
}

std::optional<CamoBackgroundMath::UvMap> CamoBackgroundMath::SolvePlanarUvTransform(const Vec3 (&points)[3],
                                                                                    const Vec2 (&uvs)[3]) {
  const Vec3 p = points[0], a = points[1] - p, b = points[2] - p;
  // Twice the signed area seen from above. An upright triangle has none there, and x and z can't
  // tell its points apart.
  const float area = a.x * b.z - a.z * b.x;
  if (std::abs(area) < 1e-6f) return std::nullopt;
  const auto solve = [&](int axis) {
    const float at = uvs[0][axis], da = uvs[1][axis] - at, db = uvs[2][axis] - at;
    // Cramer's rule for the two edges: x·a.x + z·a.z = da, and the same for b. The constant is
    // then chosen so that the first point gets its own uv.
    const float x = (da * b.z - db * a.z) / area, z = (db * a.x - da * b.x) / area;
    return Vec3(x, z, at - x * p.x - z * p.z);
  };
  return UvMap{solve(0), solve(1)};
}

CamoBackgroundMath::UvMap CamoBackgroundMath::FoldScaleOffset(const UvMap& map, Vec4 scaleOffset) {
  // The scale takes the constant along and the offset comes after it: a u of 0.5, scaled by 4 and
  // shifted by 0.25, becomes 2.25.
  return {map.u * scaleOffset.x + Vec3(0, 0, scaleOffset.z), map.v * scaleOffset.y + Vec3(0, 0, scaleOffset.w)};
}

// ---- Room on the screen ----------------------------------------------------------------------------------

float CamoBackgroundMath::VisibleHalfWidth(float depth, float tanHalfFov, float aspect) {
  return std::max(depth, 0.0f) * tanHalfFov * aspect;
}

float CamoBackgroundMath::MaxSafeAbsX(float depth, float tanHalfFov, float aspect, float safeFraction,
                                      float bodyRadius) {
  // With a half width of 10, a fraction of 0.8 and a radius of 1 the body's middle may be 7 from
  // the centre. A body too wide for the room gets 0.
  return std::max(0.0f,
                  VisibleHalfWidth(depth, tanHalfFov, aspect) * Clamp01(safeFraction) - std::max(bodyRadius, 0.0f));
}

}  // namespace Doduva
