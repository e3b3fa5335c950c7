/*
 * Works out the path of a jet, how strongly it hits and how it drives whoever spouts it. Nothing
 * is kept between calls: results come from the arguments, and BuildJetPath writes into spans that
 * its caller owns. It asks TryLandingTime when the stream has dropped far enough; TubeWeight then
 * walks the finished points and lengths and asks BetweenSegments how near a body comes. The thrust
 * functions give accelerations or velocity changes, which the caller has to apply.
 */
#include "game/elements/water/jet/WaterJetMath.h"

#include <algorithm>

namespace Doduva::Bola {

Vec3 WaterJetMath::TiltDown(Vec3 dir, Vec3 up, float degrees) {
  if (LengthSquared(dir) < 1e-8f) return dir;
  return Normalize(AngleAxis(degrees, Cross(up, dir)) * dir);
}

float WaterJetMath::SweepCaptureRadius(float range, float coneHalfAngleDeg, float duration, float captureSeconds) {
  if (coneHalfAngleDeg <= 0 || range <= 0 || duration <= 0) return 0;
  // The cone covers twice its half angle out of 360 degrees, hence the 180. With 30 degrees and a
  // turn of 6 s it rests on a spot for 1 s; if capture takes 0.25 s, the radius is 0.75 of the
  // range.
  const float secondsInCone = coneHalfAngleDeg / 180 * duration;
  return range * Clamp01(1 - std::max(captureSeconds, 0.0f) / secondsInCone);
}

// ---- What it does to whoever spouts it -----------------------------------------------------------

Vec3 WaterJetMath::RecoilDirection(Vec3 jetDir, Vec3 up, Vec3 fallback) {
  return DirectionOr(ProjectOnPlane(-jetDir, up), DirectionOr(ProjectOnPlane(fallback, up), Zero));
}

Vec3 WaterJetMath::HorizontalThrustAccel(Vec3 velocity, Vec3 dirH, Vec3 up, float targetSpeed, float gain,
                                         float maxAccel) {
  if (gain <= 0 || targetSpeed <= 0 || LengthSquared(dirH) < 1e-8f) return Zero;
  // The whole difference counts, so sideways drift is taken out too, and a body beyond the target
  // speed is slowed to it. At 2 m/s of 5 with a gain of 4 this gives 12 m/s².
  const Vec3 accel = ProjectOnPlane(Normalize(dirH) * targetSpeed - velocity, up) * gain;
  return maxAccel > 0 ? ClampLength(accel, maxAccel) : accel;
}

float WaterJetMath::HopAccel(float currentVy, float targetVy, float gain, float headroom01) {
  const float target = Clamp01(headroom01) * targetVy;
  return target > 0 && gain > 0 ? std::max(target - currentVy, 0.0f) * gain : 0;
}

// Gives the change to add, not the new velocity. A dt of 0 lifts the limit as well.
Vec3 WaterJetMath::VelocityStepToward(Vec3 current, Vec3 target, float maxStepPerSec, float dt) {
  const Vec3 missing = target - current;
  return maxStepPerSec > 0 && dt > 0 ? ClampLength(missing, maxStepPerSec * dt) : missing;
}

// ---- A thin stream -------------------------------------------------------------------------------

std::optional<float> WaterJetMath::TryLandingTime(Vec3 origin, Vec3 velocity, float gravity, float floorY) {
  const float drop = origin.y - floorY;
  if (gravity <= 1e-6f) return velocity.y < -1e-6f && drop >= 0 ? std::optional(drop / -velocity.y) : std::nullopt;
  // This is the later root of the fall. Rising at 3 m/s from 2 m up under a gravity of 10, square
  // is 49 and time (7 + 3) / 10 = 1 s. Below 0, the stream's top stays under the floor; a negative
  // time means it starts below the floor and heads down.
  const float square = 2 * gravity * drop + velocity.y * velocity.y;
  const float time = (std::sqrt(std::max(square, 0.0f)) + velocity.y) / gravity;
  return square >= 0 && time >= 0 ? std::optional(time) : std::nullopt;
}

int WaterJetMath::BuildJetPath(Vec3 origin, Vec3 velocity, float gravity, const Arc& arc, std::span<Vec3> points,
                               std::span<float> lengths) {
  if (points.size() < 2 || lengths.size() < points.size()) return 0;
  points[0] = origin;
  lengths[0] = 0;
  const float speed = Length(velocity);
  if (arc.segmentLength <= 0 || arc.maxLength <= 0 || speed <= 1e-4f) return 1;
  const float end =
      arc.maxDrop > 0 ? TryLandingTime(origin, velocity, gravity, origin.y - arc.maxDrop).value_or(Infinity) : Infinity;

  float time = 0;
  std::size_t count = 1;
  while (count < points.size()) {
    // Steps are equal in time, measured by the speed at the start, so segments grow longer as the
    // stream falls faster.
    time = std::min(time + arc.segmentLength / speed, end);
    const Vec3 before = points[count - 1], step = JetPointAt(origin, velocity, gravity, time) - before;
    const float length = Length(step), left = arc.maxLength - lengths[count - 1];
    const bool isLast = length >= left || time >= end;
    // The last chord is cut to end exactly at maxLength: with 0.5 m left, one of 0.8 m is scaled
    // by 0.625.
    points[count] = before + step * (length > left ? left / length : 1);
    lengths[count] = lengths[count - 1] + std::min(length, left);
    ++count;
    if (isLast) break;
  }
  return static_cast<int>(count);
}

WaterJetMath::Closest WaterJetMath::BetweenSegments(Vec3 p1, Vec3 q1, Vec3 p2, Vec3 q2) {
  constexpr float point = 1e-8f;  // m²: shorter than that it has no direction
  const Vec3 d1 = q1 - p1, d2 = q2 - p2, r = p1 - p2;
  const float a = Dot(d1, d1), e = Dot(d2, d2), f = Dot(d2, r), c = Dot(d1, r), b = Dot(d1, d2);
  float s = 0, t = 0;
  if (a > point) {
    const float denominator = a * e - b * b;
    // Parallel segments have no single nearest pair, so s stays 0 and t is found from there.
    if (e > point && denominator > point) s = Clamp01((b * f - c * e) / denominator);
    t = e > point ? (b * s + f) / e : 0;
    // Where t runs past an end of the second segment, it is clamped to that end, and s must be
    // found again for that point.
    if (e <= point || t < 0)
      s = Clamp01(-c / a);
    else if (t > 1)
      s = Clamp01((b - c) / a);
    t = Clamp01(t);
  } else if (e > point) {
    t = Clamp01(f / e);
  }
  return {LengthSquared(p1 + d1 * s - (p2 + d2 * t)), s};
}

float WaterJetMath::TubeWeight(std::span<const Vec3> points, std::span<const float> lengths, Vec3 targetA, Vec3 targetB,
                               float radius, float range) {
  if (range <= 0 || radius < 0) return 0;
  for (std::size_t i = 1; i < points.size(); ++i) {
    const Closest closest = BetweenSegments(points[i - 1], points[i], targetA, targetB);
    if (closest.squareDistance > radius * radius) continue;
    // The first segment within the radius decides, even if a later one passes closer. A touch 4 m
    // along with a range of 10 m gives 0.6.
    return Clamp01(1 - Lerp(lengths[i - 1], lengths[i], closest.along01) / range);
  }
  return 0;
}

bool WaterJetMath::ShouldPlaceJetPuddle(std::span<const Vec3> placed, int maxCount, Vec3 candidate, float spacing) {
  return static_cast<int>(placed.size()) < maxCount &&
         std::ranges::none_of(placed, [&](Vec3 other) { return FlatDistance(other, candidate) < spacing; });
}

}  // namespace Doduva::Bola
