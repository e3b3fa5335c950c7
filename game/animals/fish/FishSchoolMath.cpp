/*
 * Places fish by their share of a line's length and works out the throw that takes them ashore.
 * The span functions find where the row begins, FollowerArc01 spreads the fish over it, and
 * SampleByArc01 turns each share into a position.
 */
#include "game/animals/fish/FishSchoolMath.h"

namespace Doduva {

float FishSchoolMath::SampleLength(std::span<const Vec3> points) {
  float length = 0;
  for (std::size_t i = 1; i < points.size(); ++i) length += Distance(points[i - 1], points[i]);
  return length;
}

Vec3 FishSchoolMath::SampleByArc01(std::span<const Vec3> points, float t01) {
  if (points.empty()) return Zero;
  const float total = SampleLength(points);
  if (total <= 1e-5f) return points.front();
  float left = total * Clamp01(t01);
  for (std::size_t i = 1; i < points.size(); ++i) {
    const float length = Distance(points[i - 1], points[i]);
    // Skips coinciding points, which would mean dividing by almost nothing.
    if (length <= 1e-6f) continue;
    if (left <= length) return Lerp(points[i - 1], points[i], left / length);
    left -= length;
  }
  return points.back();
}

float FishSchoolMath::MinSpan01(int count, float minSpacing, float lineLength) {
  if (count < 2 || lineLength <= 1e-4f) return 0;
  return Clamp01(std::max(minSpacing, 0.0f) * static_cast<float>(count - 1) / lineLength);
}

float FishSchoolMath::ResolveSpan01(int count, float minSpacing, float lineLength, float desiredFrom01, float to01) {
  const float need = MinSpan01(count, minSpacing, lineLength);
  // Four fish 0.3 m apart on 2 m of line need 0.45; from 0.45 to 0.88 is only 0.43, so they begin
  // at 0.43.
  return std::max(to01 - desiredFrom01, 0.0f) >= need ? desiredFrom01 : std::max(to01 - need, 0.0f);
}

float FishSchoolMath::SubmergedFrom01(std::span<const Vec3> points, float waterY) {
  const float total = SampleLength(points);
  if (points.size() < 2 || total <= 1e-5f) return 1;
  float submerged = 0;
  // Walks up from the hook and stops at the first stretch that leaves the water, so a dip nearer
  // the rod does not count. On 4 m of line, 1 m under and the next 2 m half under give 0.5.
  for (std::size_t i = points.size() - 1; i > 0; --i) {
    const Vec3 rodSide = points[i - 1], hookSide = points[i];
    const float length = Distance(rodSide, hookSide);
    if (rodSide.y <= waterY && hookSide.y <= waterY) {
      submerged += length;
      continue;
    }
    if (hookSide.y <= waterY)
      submerged += length * Clamp01((waterY - hookSide.y) / std::max(rodSide.y - hookSide.y, 1e-6f));
    break;
  }
  return submerged <= 1e-5f ? 1 : Clamp01(1 - submerged / total);
}

float FishSchoolMath::FollowerArc01(int index, int count, float from01, float to01) {
  // A single fish hangs at the far end, and count - 1 is never 0 below.
  if (count < 2) return to01;
  return Clamp01(from01 + (to01 - from01) * Clamp01(static_cast<float>(index) / static_cast<float>(count - 1)));
}

Vec3 FishSchoolMath::LandingToss(Vec3 from, Vec3 to, float gravity, float maxHorizontalSpeed, float apexRise) {
  // The top lies at least 0.01 m above both ends, so neither root is negative and seconds is never
  // 0.
  const float apex = std::max(from.y, to.y) + std::max(apexRise, 0.01f);
  const float g = std::max(gravity, 0.01f);
  const float rise = std::sqrt(2 * (apex - from.y) / g);
  const float seconds = rise + std::sqrt(2 * (apex - to.y) / g);
  const Vec3 way = Flat(to - from);
  const float speed = std::min(Length(way) / seconds, std::max(maxHorizontalSpeed, 0.0f));
  return Up * (g * rise) + DirectionOr(way, Zero) * speed;
}

}  // namespace Doduva
