// The points of one rope. Whoever steps or draws the rope reads and writes them in place.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/base/Maths.h"

namespace Doduva::Bola::Sim {

using Engine::Vec3;

class RopeState {
 public:
  std::vector<Vec3> cur;             // world; the first and the last carry the weights of a bola
  std::vector<Vec3> prev;            // one integration step ago: cur − prev is the velocity × that step
  std::vector<std::uint8_t> pinned;  // 1 for a point that only PinMove and Teleport move
  std::vector<float> arcCoord;       // m along the rope at rest, from the first point
  int count = 0;
  float segmentRestLength = 0;  // m
  float cordLength = 0;         // m

  RopeState(std::span<const Vec3> points, float cordLength);  // at rest; two points at least

  Vec3 Velocity(int i, float dt) const;  // dt: the length of the last integration step
  void PinMove(int i, Vec3 to);          // pins the point and leaves it the velocity of the move
  void Teleport(int i, Vec3 to);         // without velocity; the pin stays as it is
  float MeasurePolylineLength() const;
};

}  // namespace Doduva::Bola::Sim
