/*
 * Finds where a moving rope first touches a target's cylinder by looking at evenly spaced moments
 * of the step. SweptHit interpolates the nodes to each moment and passes each rope segment to
 * TestSegment, which reduces the cylinder to its axis and compares distances. The earliest sampled
 * moment with a contact wins, and within it the segment with the lowest index. Nothing is kept
 * between calls.
 */
#include "game/rope/CylinderHitDetector.h"

#include <algorithm>
#include <cmath>

namespace Doduva::Bola::Sim {

using namespace Engine;

namespace {

constexpr int MaxSubSamples = 16;

// How many places of the step are looked at: one for every half radius that the fastest node moves.
int SubSamples(std::span<const Vec3> from, std::span<const Vec3> to, float radius) {
  // With a radius of 0.5 m, a node that moves 0.5 m gives 2 samples; one that moves 10 m would
  // want 40 and gets 16.
  float farthest = 0;
  for (std::size_t i = 0; i < from.size(); ++i) farthest = std::max(farthest, Distance(from[i], to[i]));
  const float wanted = std::ceil(farthest / std::max(radius * 0.5f, 0.001f));
  // Converting an infinite float to int is undefined, so an overflowing distance falls back to the
  // end of the step alone.
  return IsFinite(wanted) ? static_cast<int>(Clamp(wanted, 1.0f, static_cast<float>(MaxSubSamples))) : 1;
}

// Across the axis toward the rope; a rope right through the axis takes a side of the axis.
Vec3 ContactNormal(const CylinderSurface& surface, Vec3 axisPoint, Vec3 ropePoint) {
  const Vec3 radial = Normalize(ProjectOnPlane(ropePoint - axisPoint, surface.axis));
  return radial != Zero ? radial : Normalize(Cross(surface.axis, Right));
}

}  // namespace

std::optional<RopeHitInfo> CylinderHitDetector::SweptHit(std::span<const Vec3> from, std::span<const Vec3> to,
                                                         std::span<const float> arcCoord,
                                                         const CylinderSurface& surface, float ropeRadius) {
  const int samples = SubSamples(from, to, surface.radius);
  // Starts at 1: the pose at the beginning of the step isn't tested, while the last sample is
  // exactly the end pose.
  for (int k = 1; k <= samples; ++k) {
    const float part = static_cast<float>(k) / static_cast<float>(samples);
    for (std::size_t j = 0; j + 1 < from.size(); ++j) {
      const Vec3 a = LerpUnclamped(from[j], to[j], part), b = LerpUnclamped(from[j + 1], to[j + 1], part);
      const auto contact = TestSegment(a, b, surface, ropeRadius);
      if (!contact) continue;

      // Keeps the rope's thickness within both ends. At a height of 0.5 m and a rope radius of
      // 0.015 m, a contact at 0.012 m moves to 0.015 m.
      const float z = Clamp(contact->z, ropeRadius, surface.height - ropeRadius);
      const Vec3 axisPoint = surface.AxisPointAt(z);
      RopeHitInfo hit;
      hit.normal = ContactNormal(surface, axisPoint, LerpUnclamped(a, b, contact->segmentT));
      // Rebuilt from the axis, not taken from the sampled rope, which may already be inside the
      // cylinder.
      hit.point = axisPoint + hit.normal * (surface.radius + ropeRadius);
      hit.sHit = Lerp(arcCoord[j], arcCoord[j + 1], contact->segmentT);
      hit.segmentIndex = static_cast<int>(j);
      hit.segmentT = contact->segmentT;
      return hit;
    }
  }
  return std::nullopt;
}

std::optional<CylinderHitDetector::SegmentContact> CylinderHitDetector::TestSegment(Vec3 a, Vec3 b,
                                                                                    const CylinderSurface& surface,
                                                                                    float ropeRadius) {
  const Vec3 top = surface.AxisPointAt(surface.height);
  const auto [s, t] = ClosestPointsSegmentSegment(a, b, surface.basePoint, top);
  // Nearest places beyond an end are clamped to 0 or 1, so this also rejects rope that passes
  // above or below the target.
  if (!(t > BindableAxialMargin && t < 1.0f - BindableAxialMargin)) return std::nullopt;  // what isn't a number, too

  const Vec3 between = LerpUnclamped(a, b, s) - LerpUnclamped(surface.basePoint, top, t);
  const float reach = surface.radius + ropeRadius;
  if (LengthSquared(between) > reach * reach) return std::nullopt;
  return SegmentContact{s, surface.height * t};
}

// Solves for the nearest places on the two endless lines, clamps s, then derives t from it. If t
// leaves its segment, it is clamped and s is computed again for that end. The early returns keep a
// and e from being divisors when they are nearly zero.
CylinderHitDetector::ClosestPoints CylinderHitDetector::ClosestPointsSegmentSegment(Vec3 p1, Vec3 q1, Vec3 p2,
                                                                                    Vec3 q2) {
  constexpr float Point = 1e-9f;  // squared length of a segment that counts as a point
  const Vec3 d1 = q1 - p1, d2 = q2 - p2, r = p1 - p2;
  const float a = LengthSquared(d1), e = LengthSquared(d2), f = Dot(d2, r);
  if (a <= Point && e <= Point) return {0, 0};
  if (a <= Point) return {0, Clamp01(f / e)};

  const float c = Dot(d1, r);
  if (e <= Point) return {Clamp01(-c / a), 0};

  const float b = Dot(d1, d2);
  const float det = a * e - b * b;  // 0 for parallel segments
  // Parallel segments may start from any s, as the steps below correct it. From (0,1)-(2,1) to
  // (3,0)-(5,0), s = 0 gives t = -1.5, so the result becomes s = 1, t = 0.
  const float s = det > Point ? Clamp01((b * f - c * e) / det) : 0.0f;
  const float t = (b * s + f) / e;
  if (t < 0) return {Clamp01(-c / a), 0};
  if (t > 1) return {Clamp01((b - c) / a), 1};
  return {s, t};
}

}  // namespace Doduva::Bola::Sim
