/*
 * Works out a leap as plain geometry: level speed is constant on each half, and height follows a
 * parabola with its apex at catchPoint. Point and velocity come from one progress value, and the
 * factories choose the half lengths so that the mouth meets the catch or leaves the water where it
 * should. Lower bounds on times and shares keep the divisions finite.
 */
#include "game/animals/hunters/LeapArc.h"

namespace Doduva {

namespace {
constexpr float Shortest = 0.01f;       // s
constexpr float MaxThroughRoot = 0.8f;  // even what hardly rises above the water is caught a fifth of the way up

// Of the way down from the apex at which it comes through that height; none when it doesn't.
std::optional<float> FallTo(float height, float baseY, float apexY) {
  if (apexY - baseY <= 1e-4f || height <= baseY || height >= apexY) return std::nullopt;
  // Height falls with the square of the way, hence the root: with base 0 and apex 4, height 3 is
  // passed at √(1 − 0.75) = 0.5 of the way down.
  return std::sqrt(1 - (height - baseY) / (apexY - baseY));
}
}  // namespace

Vec3 LeapArc::MouthPoint(float s) const {
  // Progress is negative before the apex, so the mouth starts behind catchPoint and ends ahead of
  // it.
  const float u = Progress(s), along = u * (s < tIn ? halfIn : halfOut);
  return {catchPoint.x + dir.x * along, baseY + (1 - u * u) * (catchPoint.y - baseY), catchPoint.z + dir.z * along};
}

Vec3 LeapArc::MouthVelocity(float s) const {
  const float half = s < tIn ? halfIn : halfOut, seconds = s < tIn ? tIn : tOut;
  // The derivative of 1 − u²: before the apex u is negative, so the mouth rises.
  return dir * (half / seconds) - Up * (2 * Progress(s) * (catchPoint.y - baseY) / seconds);
}

std::optional<LeapArc::Crossing> LeapArc::WaterCrossing(float waterY) const {
  const auto fall = FallTo(waterY, baseY, catchPoint.y);
  // The same share counts on both sides: with 0.5 and halves of 1 s, out at 0.5 s and in at 1.5 s.
  return fall ? std::optional(Crossing{(1 - *fall) * tIn, tIn + *fall * tOut}) : std::nullopt;
}

LeapArc LeapArc::Symmetric(Vec3 point, Vec3 dir, float baseY, float span, float seconds) {
  const float half = std::max(span, 0.0f) / 2, time = std::max(seconds, Shortest) / 2;
  return {point, DirectionOr(Flat(dir), Right), baseY, half, time, half, time};
}

LeapArc LeapArc::FromEntry(Vec3 point, Vec3 entry, float baseY, float waterY, float approachSeconds, float halfOut,
                           float tOut) {
  const Vec3 way = Flat(point - entry);
  // The entry lies this share of the half before the apex: 3 m at a share of 0.5 makes a half of 6
  // m. Without a crossing the leap starts at the entry itself.
  const float rise = std::max(FallTo(waterY, baseY, point.y).value_or(1), 0.1f);
  return {point,
          DirectionOr(way, Right),
          baseY,
          Length(way) / rise,
          std::max(approachSeconds, Shortest),
          std::max(halfOut, 0.0f),
          std::max(tOut, Shortest)};
}

LeapArc::Grab LeapArc::Through(Vec3 start, Vec3 prey, float apexY, float riseSeconds, float halfOut, float tOut,
                               Vec3 fallbackDir) {
  const Vec3 way = Flat(prey - start), dir = DirectionOr(way, DirectionOr(Flat(fallbackDir), Right));
  const float height = (prey.y - start.y) / std::max(apexY - start.y, 0.001f);
  // Prey at three quarters of the rise gives root and share 0.5, so 2 m of way makes a half of 4
  // m, caught at half the rise time. Prey at or above the apex is caught at the apex, and prey
  // below the start counts as low.
  const float root = height < 0 ? 1 : std::sqrt(1 - std::min(height, 1.0f));
  const float share = 1 - std::min(root, MaxThroughRoot);  // of the rise
  const float half = Length(way) / share, seconds = std::max(riseSeconds, Shortest);
  const Vec3 apex = Flat(start) + dir * half + Up * apexY;
  return {{apex, dir, start.y, half, seconds, std::max(halfOut, 0.0f), std::max(tOut, Shortest)}, seconds * share};
}

}  // namespace Doduva
