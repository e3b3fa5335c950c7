/*
 * Reduces a chain of nodes to a straight axis, and finds where a plane cuts the chain. The axis
 * comes from the two ends, or for a curled chain from its two farthest nodes, and carries its
 * largest sideways deviation as a measure of how well it fits. The functions keep no state; the
 * axis of an earlier call has to be handed in to keep its sense steady.
 */
#include "game/rope/coil/BodyCurveSurfaceMath.h"

#include <algorithm>

namespace Doduva::Bola::Sim {

using namespace Engine;

float BodyCurveSurfaceMath::Length(std::span<const Vec3> nodes) {
  float length = 0.0f;
  for (std::size_t i = 1; i < nodes.size(); ++i) length += Distance(nodes[i - 1], nodes[i]);
  return length;
}

float BodyCurveSurfaceMath::MaxDeviation(std::span<const Vec3> nodes, Vec3 origin, Vec3 axis) {
  float most = 0.0f;
  for (const Vec3 node : nodes) {
    const Vec3 offset = node - origin;
    // Taking away the part along the axis leaves the sideways distance, which holds only for a
    // unit axis.
    most = std::max(most, Engine::Length(offset - axis * Dot(offset, axis)));
  }
  return most;
}

std::optional<BodyCurveSurfaceMath::Chord> BodyCurveSurfaceMath::TryEstimateChord(std::span<const Vec3> nodes,
                                                                                  float minLength, float minPairLength,
                                                                                  Vec3 previousAxis) {
  if (nodes.size() < 2) return std::nullopt;
  const Vec3 chord = nodes.back() - nodes.front();
  const float length = Engine::Length(chord);
  // The second test protects the division when minLength is zero.
  if (length >= minLength && length > 1e-6f) {
    const Vec3 axis = chord / length;
    return Chord{nodes.front(), axis, MaxDeviation(nodes, nodes.front(), axis)};
  }

  // A curled body: along its longest stretch, head end up.
  Vec3 from{}, to{};
  float span = 0.0f;
  // Compares every pair, so the cost grows with the square of the node count.
  for (std::size_t i = 0; i < nodes.size(); ++i) {
    for (std::size_t j = i + 1; j < nodes.size(); ++j) {
      if (Distance(nodes[i], nodes[j]) <= span) continue;
      from = nodes[i];
      to = nodes[j];
      span = Distance(from, to);
    }
  }
  if (span < minPairLength || span <= 1e-6f) return std::nullopt;

  Vec3 axis = (to - from) / span;
  float sense = Dot(axis, chord);
  // Where the ends nearly coincide, or lie square to the axis, they can't tell its sense; the
  // previous axis decides then, and without one the axis points upward.
  if (std::abs(sense) <= 1e-6f) sense = LengthSquared(previousAxis) > 1e-8f ? Dot(axis, previousAxis) : axis.y;
  if (sense < 0.0f) axis = -axis;
  // The origin is the middle of the stretch here, but the first node for a chain that isn't
  // curled.
  const Vec3 middle = (from + to) * 0.5f;
  return Chord{middle, axis, MaxDeviation(nodes, middle, axis)};
}

std::optional<BodyCurveSurfaceMath::Crossing> BodyCurveSurfaceMath::ChainPlaneIntersect(std::span<const Vec3> nodes,
                                                                                        Vec3 rowPoint, Vec3 rowAxis,
                                                                                        float axialMargin) {
  if (nodes.size() < 2) return std::nullopt;
  const int last = static_cast<int>(nodes.size()) - 1;
  const auto heightOf = [&](int node) { return Dot(nodes[node] - rowPoint, rowAxis); };

  int segment = -1, nearest = 0;
  float t = 0.0f, arc = 0.0f, nearestArc = 0.0f, length = 0.0f;
  for (int i = 0; i < last; ++i) {
    const float from = heightOf(i), to = heightOf(i + 1), piece = Distance(nodes[i], nodes[i + 1]);
    // Catches a crossing in either direction, and a node right on the plane. The loop runs on
    // after it because the total length is still needed.
    if (segment < 0 && ((from <= 0.0f && to >= 0.0f) || (from >= 0.0f && to <= 0.0f))) {
      segment = i;
      // Heights of -0.1 and 0.3 give 0.25. A piece lying in the plane has no single crossing, so
      // its start is taken.
      t = std::abs(to - from) > 1e-6f ? -from / (to - from) : 0.0f;
      arc = length + t * piece;
    }
    length += piece;
    if (std::abs(to) < std::abs(heightOf(nearest))) {
      nearest = i + 1;
      nearestArc = length;
    }
  }
  if (segment < 0) {
    if (std::abs(heightOf(nearest)) > axialMargin) return std::nullopt;
    // No piece starts at the last node, so it is expressed as the end of the piece before.
    segment = std::min(nearest, last - 1);
    t = nearest == last ? 1.0f : 0.0f;
    arc = nearestArc;
  }
  // With length 1.6 and margin 0.2, an arc of 0.8 gives 1.0 / 2.0 = 0.5, and the first node gives
  // 0.1 instead of 0.
  const float stretched = 2.0f * axialMargin + length;
  return Crossing{LerpUnclamped(nodes[segment], nodes[segment + 1], t),
                  stretched > 1e-6f ? (arc + axialMargin) / stretched : 0.5f, segment, t};
}

}  // namespace Doduva::Bola::Sim
