/*
 * Holds a rope as current and previous positions, so velocity is never stored but follows from
 * their difference.
 */
#include "game/rope/RopeState.h"

#include <algorithm>

namespace Doduva::Bola::Sim {

using namespace Engine;

// Five points on a 2 m cord lie 0.5 m apart at rest. The declaration order matters: count must be
// set before segmentRestLength divides by count - 1.
RopeState::RopeState(std::span<const Vec3> points, float cordLength)
    : cur(points.begin(), points.end()),
      prev(cur),
      pinned(cur.size(), 0),
      arcCoord(cur.size()),
      count(static_cast<int>(cur.size())),
      segmentRestLength(cordLength / static_cast<float>(count - 1)),
      cordLength(cordLength) {
  for (int i = 0; i < count; ++i) arcCoord[i] = segmentRestLength * static_cast<float>(i);
}

Vec3 RopeState::Velocity(int i, float dt) const { return (cur[i] - prev[i]) / std::max(dt, 1e-6f); }

void RopeState::PinMove(int i, Vec3 to) {
  // Must come before cur changes, or the move would leave no velocity.
  prev[i] = cur[i];
  cur[i] = to;
  pinned[i] = 1;
}

void RopeState::Teleport(int i, Vec3 to) { cur[i] = prev[i] = to; }

float RopeState::MeasurePolylineLength() const {
  float length = 0;
  for (int i = 1; i < count; ++i) length += Distance(cur[i - 1], cur[i]);
  return length;
}

}  // namespace Doduva::Bola::Sim
