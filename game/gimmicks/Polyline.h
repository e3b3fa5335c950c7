// A way through points, measured along its length: cables, poles, what sparks run along.
#pragma once

#include <vector>

#include "engine/base/Maths.h"
#include "game/Names.h"
#include "game/rope/coil/ArcLengths.h"

namespace Engine {
class LineRenderer;
}

namespace Doduva {

class Polyline {
 public:
  Polyline() = default;
  explicit Polyline(std::vector<Vec3> points);
  static Polyline Of(const LineRenderer* line);  // where it lies in the world; empty for none

  // The way goes on there; where it begins at this one's end, that point stands once.
  void Append(const std::vector<Vec3>& points);

  const std::vector<Vec3>& Points() const { return points_; }
  float Length() const { return arcs_.Total(); }          // m
  bool IsWay() const { return Length() > 1e-6f; }         // leads anywhere at all
  float DistanceTo(int point) const;                      // m from its first
  Vec3 PointAt(float distance) const;                     // m from its first point; the nearer end beyond the ends
  std::vector<Vec3> Between(float from, float to) const;  // the piece from one distance to another; none without length

  struct Place {
    float away = Infinity;  // m from the way
    float along = 0;        // m from its first point
  };
  Place Nearest(Vec3 point) const;
  Place NearestOnGround(Vec3 point) const;  // whatever the heights

  // So many points evenly apart, both ends included; none for fewer than two, or without a line.
  std::vector<Vec3> Even(int count) const;
  std::vector<Vec3> EvenPerMetre(float density) const;  // two at least

 private:
  Place Nearest(Vec3 point, Vec3 axes) const;

  std::vector<Vec3> points_;
  Bola::Sim::ArcLengths arcs_;
};

}  // namespace Doduva
