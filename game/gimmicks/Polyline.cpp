/*
 * Measures a chain of points by the distance along it, so that places on it can be found by
 * metres. points_ and arcs_ must grow together: each point after the first adds exactly one piece,
 * and piece i runs from point i to point i + 1. PointAt turns a distance into a position, Nearest
 * turns a position into a distance, and the cutting and spacing methods build on PointAt.
 */
#include "game/gimmicks/Polyline.h"

#include "engine/picture/Renderer.h"

namespace Doduva {

Polyline::Polyline(std::vector<Vec3> points) : points_(std::move(points)) {
  for (std::size_t i = 1; i < points_.size(); ++i) arcs_.Add(Distance(points_[i - 1], points_[i]));
}

Polyline Polyline::Of(const LineRenderer* line) {
  if (!line) return {};
  std::vector<Vec3> points = line->points;
  if (!line->worldSpace)
    for (Vec3& point : points) point = line->Owner().PointToWorld(point);
  return Polyline(std::move(points));
}

void Polyline::Append(const std::vector<Vec3>& points) {
  constexpr float same = 1e-4f;  // m
  for (const Vec3& point : points) {
    // Comparing addresses limits this to the first new point; later points that coincide stay, as
    // pieces of no length. The list must not be this way's own, which grows while it is read.
    const bool isJoint = &point == &points.front() && !points_.empty() && Distance(points_.back(), point) < same;
    if (isJoint) continue;
    if (!points_.empty()) arcs_.Add(Distance(points_.back(), point));
    points_.push_back(point);
  }
}

float Polyline::DistanceTo(int point) const { return point > 0 ? arcs_.At({point - 1, 1}) : 0; }

Vec3 Polyline::PointAt(float distance) const {
  if (points_.empty()) return Zero;
  if (points_.size() == 1) return points_.front();
  const auto place = arcs_.Locate(distance);
  return Lerp(points_[place.piece], points_[place.piece + 1], place.t);
}

std::vector<Vec3> Polyline::Between(float from, float to) const {
  constexpr float shortest = 1e-4f;  // m
  from = Clamp(from, 0.0f, Length());
  to = Clamp(to, 0.0f, Length());
  if (to - from < shortest) return {};
  std::vector<Vec3> piece{PointAt(from)};
  // Corners at the cut ends are skipped, as PointAt supplies those. With corners at 0, 1, 2 and 3
  // m, the piece from 0.5 to 2 m has points at 0.5, 1 and 2 m.
  for (int i = 0; i < std::ssize(points_); ++i)
    if (DistanceTo(i) > from + shortest && DistanceTo(i) < to - shortest) piece.push_back(points_[i]);
  piece.push_back(PointAt(to));
  return piece;
}

Polyline::Place Polyline::Nearest(Vec3 point) const { return Nearest(point, One); }
Polyline::Place Polyline::NearestOnGround(Vec3 point) const { return Nearest(point, {1, 0, 1}); }

// An axis of 0 is left out of the comparison, but along is still measured on the full way, heights
// included. With fewer than two points away stays infinite.
Polyline::Place Polyline::Nearest(Vec3 point, Vec3 axes) const {
  Place nearest;
  for (int i = 0; i + 1 < std::ssize(points_); ++i) {
    const Vec3 a = points_[i] * axes, way = points_[i + 1] * axes - a, to = point * axes - a;
    // A piece without length on these axes, such as a vertical one seen from above, counts as its
    // first point.
    const float t = LengthSquared(way) > 1e-8f ? Clamp01(Dot(to, way) / LengthSquared(way)) : 0;
    const float away = Distance(to, way * t);
    if (away < nearest.away) nearest = {away, Lerp(DistanceTo(i), DistanceTo(i + 1), t)};
  }
  return nearest;
}

std::vector<Vec3> Polyline::Even(int count) const {
  std::vector<Vec3> even;
  if (count < 2 || points_.size() < 2) return even;
  for (int i = 0; i < count; ++i)
    even.push_back(PointAt(Length() * static_cast<float>(i) / static_cast<float>(count - 1)));
  return even;
}

std::vector<Vec3> Polyline::EvenPerMetre(float density) const {
  // Rounded to whole gaps: 2 per metre over 3.2 m gives 6 gaps and so 7 points.
  return Even(std::max(static_cast<int>(std::nearbyint(std::max(density, 0.01f) * Length())) + 1, 2));
}

}  // namespace Doduva
