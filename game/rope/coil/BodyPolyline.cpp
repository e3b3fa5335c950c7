/*
 * Translates between points in space and arc lengths along a chain of nodes. ClosestArc yields an
 * arc length that PointAt turns back into a point on the chain, and LocalAxisAt takes its
 * direction from two such points. All arc lengths count from the first node in metres of the chain
 * itself, not as fractions.
 */
#include "game/rope/coil/BodyPolyline.h"

#include <algorithm>

namespace Doduva::Bola::Sim {

using namespace Engine;

std::optional<float> BodyPolyline::ClosestArc(Vec3 point, std::span<const Vec3> nodes) {
  if (nodes.size() < 2) return std::nullopt;
  float nearest = Infinity, arc = 0.0f, passed = 0.0f;
  for (std::size_t i = 1; i < nodes.size(); ++i) {
    const Vec3 from = nodes[i - 1], way = nodes[i] - from;
    const float squared = LengthSquared(way), length = std::sqrt(squared);
    // Clamping keeps the foot of the perpendicular on this piece; a piece of almost no length is
    // treated as its start.
    const float t = squared > 1e-10f ? Clamp01(Dot(point - from, way) / squared) : 0.0f;
    const float distance = LengthSquared(point - (from + way * t));
    // A tie keeps the earlier piece.
    if (distance < nearest) {
      nearest = distance;
      arc = passed + length * t;
    }
    passed += length;
  }
  return arc;
}

Vec3 BodyPolyline::PointAt(std::span<const Vec3> nodes, float s) {
  if (nodes.empty()) return {};
  if (s <= 0.0f) return nodes.front();
  for (std::size_t i = 1; i < nodes.size(); ++i) {
    const float length = Distance(nodes[i - 1], nodes[i]);
    if (s <= length) return length > 1e-5f ? Lerp(nodes[i - 1], nodes[i], s / length) : nodes[i - 1];
    // From here on s counts from the start of the next piece.
    s -= length;
  }
  return nodes.back();
}

float BodyPolyline::Length(std::span<const Vec3> nodes) {
  float length = 0.0f;
  for (std::size_t i = 1; i < nodes.size(); ++i) length += Distance(nodes[i - 1], nodes[i]);
  return length;
}

std::optional<Vec3> BodyPolyline::LocalAxisAt(std::span<const Vec3> nodes, float s, float halfSpan) {
  // Near an end PointAt holds that end, so the span gets shorter but still gives a direction.
  const Vec3 way = PointAt(nodes, s + halfSpan) - PointAt(nodes, s - halfSpan);
  return LengthSquared(way) < 1e-8f ? std::nullopt : std::optional(Normalize(way));
}

bool BodyPolyline::IsBent(Vec3 localAxis, Vec3 chordAxis, float minDegrees) {
  if (LengthSquared(localAxis) < 1e-8f || LengthSquared(chordAxis) < 1e-8f) return false;
  // An axis counts the same both ways, so 170 degrees apart is a bend of only 10.
  return std::min(Angle(localAxis, chordAxis), Angle(localAxis, -chordAxis)) > minDegrees;
}

BodyPolyline::Window BodyPolyline::ClampWindow(float sHit, float halfHeight, float sMin, float sMax) {
  const float low = std::min(sMin, sMax), high = std::max(sMin, sMax);
  float from = std::max(sHit - halfHeight, low), to = std::min(sHit + halfHeight, high);
  // Limits 0 to 1 with a hit at 1.5 and half height 0.2 leave 1.3 to 1.0, which is empty, so the
  // whole range is used. The negated test also catches NaN.
  if (!(to > from)) from = low, to = high;
  return {(from + to) * 0.5f, (to - from) * 0.5f};
}

}  // namespace Doduva::Bola::Sim
