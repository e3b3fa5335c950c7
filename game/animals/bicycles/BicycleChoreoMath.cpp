/*
 * Answers questions of motion and distance from the arguments alone; nothing is remembered between
 * calls, so callers pass elapsed time and positions each time. The avoidance and distance
 * functions flatten their input, so heights don't count.
 */
#include "game/animals/bicycles/BicycleChoreoMath.h"

namespace Doduva {

namespace {
// Without a duration it counts as finished, which also avoids a division by zero.
float Share(float elapsed, float duration) { return duration > 0 ? Clamp01(elapsed / duration) : 1; }

// The share of the way is held to 0..1, so beyond an end that end is nearest. A segment shorter
// than 0.1 mm is treated as the point a.
float PointSegment(Vec3 point, Vec3 a, Vec3 b) {
  const float squared = LengthSquared(b - a);
  return Distance(point, squared > 1e-8f ? Lerp(a, b, Dot(point - a, b - a) / squared) : a);
}

float Cross2(Vec3 a, Vec3 b) { return a.x * b.z - a.z * b.x; }

// Opposite signs mean opposite sides. A point on the line itself gives 0 and doesn't count.
bool Parts(Vec3 a, Vec3 b, Vec3 one, Vec3 other) {  // the line through a and b
  return Cross2(b - a, one - a) * Cross2(b - a, other - a) < 0;
}
}  // namespace

Vec3 BicycleChoreoMath::CatmullRom(Vec3 a, Vec3 b, Vec3 c, Vec3 d, float t) {
  // Knots lie apart by the root of the distance, which prevents the loops: distances of 4, 1 and 4
  // put them at 0, 2, 3 and 5. The least gap keeps the divisions finite where points coincide.
  const auto knot = [](Vec3 from, Vec3 to) { return std::max(std::sqrt(Distance(from, to)), 0.001f); };
  const float tb = knot(a, b), tc = tb + knot(b, c), td = tc + knot(c, d);
  const float at = Lerp(tb, tc, t);
  const auto blend = [at](Vec3 from, Vec3 to, float fromT, float toT) {
    return LerpUnclamped(from, to, (at - fromT) / (toT - fromT));
  };
  const Vec3 ab = blend(a, b, 0, tb), bc = blend(b, c, tb, tc), cd = blend(c, d, tc, td);
  return blend(blend(ab, bc, 0, tc), blend(bc, cd, tb, td), tb, tc);
}

// From v² = u² + 2as: with 3 m left, 4 m/s² and an end speed of 1 m/s it is 5 m/s. Past the goal
// it stays at the end speed.
float BicycleChoreoMath::BrakeCap(float endSpeed, float deceleration, float remaining) {
  return std::sqrt(2 * deceleration * std::max(remaining, 0.0f) + endSpeed * endSpeed);
}

// At 90 degrees it is halfway: between 4 and 2 m/s, 3.
float BicycleChoreoMath::CornerSpeed(float turnDeg, float cruiseSpeed, float slowSpeed) {
  return SmoothStep(cruiseSpeed, std::min(slowSpeed, cruiseSpeed), turnDeg / 180);
}

float BicycleChoreoMath::WobbleRollDeg(float elapsed, float duration, float startDeg, float endDeg, float hz) {
  return std::sin(2 * Pi * hz * elapsed) * Lerp(startDeg, endDeg, Share(elapsed, duration));
}

float BicycleChoreoMath::ToppleRollDeg(float elapsed, float duration, float startDeg, float endDeg) {
  const float share = Share(elapsed, duration);
  // Squared, as a fall gathers speed: at half the time a quarter of the angle is done.
  return Lerp(startDeg, endDeg, share * share);
}

// Head-on both go to their own right. Of two in line the one behind does, and the one ahead goes left.
Vec3 BicycleChoreoMath::AvoidOffset(Vec3 me, Vec3 forward, Vec3 other, float radius, float maxOffset) {
  const Vec3 ahead = Normalize(Flat(forward)), right = Cross(Up, ahead), toOther = Flat(other - me);
  const float distance = Length(toOther);
  if (distance >= radius) return Zero;
  const float aside = Dot(right, Normalize(toOther));
  // Within about 11.5 degrees of straight ahead or behind, the side on which the other is says too
  // little, and a tiny change would flip it.
  const float side = std::abs(aside) >= 0.2f ? -Sign(aside) : Sign(Dot(ahead, toOther));
  return right * ((1 - distance / radius) * side * maxOffset);
}

float BicycleChoreoMath::AvoidBrakeScale(Vec3 me, Vec3 forward, Vec3 other, float radius, float coneDeg) {
  constexpr float least = 0.2f;
  const Vec3 toOther = Flat(other - me);
  const float distance = Length(toOther);
  if (distance >= radius || Angle(Flat(forward), toOther) > coneDeg) return 1;
  return Lerp(least, 1.0f, distance / radius);
}

float BicycleChoreoMath::SegmentDistanceXZ(Vec3 a0, Vec3 a1, Vec3 b0, Vec3 b1) {
  for (Vec3* point : {&a0, &a1, &b0, &b1}) *point = Flat(*point);
  // Both tests are needed: one alone also holds where a segment crosses the other's line beyond
  // its ends.
  if (Parts(a0, a1, b0, b1) && Parts(b0, b1, a0, a1)) return 0;
  return std::min(
      {PointSegment(b0, a0, a1), PointSegment(b1, a0, a1), PointSegment(a0, b0, b1), PointSegment(a1, b0, b1)});
}

}  // namespace Doduva
