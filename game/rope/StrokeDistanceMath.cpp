/*
 * Measures how near a drawn stroke passes to a segment in the plane, taking the smallest distance
 * over the stroke's pieces.
 */
#include "game/rope/StrokeDistanceMath.h"

#include <algorithm>

namespace Doduva::Bola::Sim {

using namespace Engine;

float StrokeDistanceMath::DistanceStrokeToSegment(std::span<const Vec2> stroke, Vec2 a, Vec2 b) {
  // A single point forms no piece, so the loop below would skip it.
  if (stroke.size() == 1) return DistancePointSegment(stroke[0], a, b);
  float nearest = std::numeric_limits<float>::max();  // for an empty stroke
  for (std::size_t i = 0; i + 1 < stroke.size(); ++i) {
    nearest = std::min(nearest, DistanceSegmentSegment(stroke[i], stroke[i + 1], a, b));
  }
  return nearest;
}

float StrokeDistanceMath::DistanceSegmentSegment(Vec2 p0, Vec2 p1, Vec2 q0, Vec2 q1) {
  if (SegmentsIntersect(p0, p1, q0, q1)) return 0;
  // Segments that don't cross are nearest at an endpoint of one of them, so four point distances
  // suffice.
  return std::min({DistancePointSegment(p0, q0, q1), DistancePointSegment(p1, q0, q1), DistancePointSegment(q0, p0, p1),
                   DistancePointSegment(q1, p0, p1)});
}

float StrokeDistanceMath::DistancePointSegment(Vec2 p, Vec2 a, Vec2 b) {
  const Vec2 along = b - a;
  const float squared = LengthSquared(along);
  const float t = squared > 1e-8f ? Clamp01(Dot(p - a, along) / squared) : 0.0f;
  return Distance(p, a + along * t);
}

bool StrokeDistanceMath::SegmentsIntersect(Vec2 p0, Vec2 p1, Vec2 q0, Vec2 q1) {
  const Vec2 p = p1 - p0, q = q1 - q0;
  // A negative product puts the two ends on opposite sides of the other line. Mere touching gives
  // 0 and isn't counted, but the endpoint distances then yield 0 anyway.
  return Cross(q, p0 - q0) * Cross(q, p1 - q0) < 0 && Cross(p, q0 - p0) * Cross(p, q1 - p0) < 0;
}

}  // namespace Doduva::Bola::Sim
