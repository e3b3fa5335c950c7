// The tangled end of a rope: where a loop or a coil is done, the rope goes on in untidy rings round the body
// and may hook an arm on its way. A polyline in the coordinates of a body section's frame.
#pragma once

#include <memory>
#include <vector>

#include "game/rope/coil/ArcLengths.h"
#include "game/rope/loop/VerticalLoopRings.h"

namespace Doduva::Bola::Sim {

class VerticalLoopTangle {
 public:
  struct Request {
    Vec3 start{};  // local end of the loop or coil, and its direction there
    Vec3 startTangent{};
    int rings = 0, slacks = 0;
    float seed = 0;
    float nominalLength = -1;  // arc length by which the tangle is addressed; 0 or less: its own
    int catchMask = 0;         // VerticalLoopTanglePlan::CatchArm, CatchThighs
    int armPick = 0;
    float strength = 1;  // 0..1, a full tangle at 1
    float maxAmp = 0;    // most that a ring rises and sinks, metres; 0: no limit
    Vec3 sag{};          // local direction in which slack rings hang; zero: down the body
  };
  // Nothing without rings or on a section that doesn't know its body.
  static std::shared_ptr<const VerticalLoopTangle> Build(const VerticalLoopSection& section, const Request& request);

  VerticalLoopTangle(std::vector<Vec3> points, float nominalLength);  // at least two points

  std::vector<VerticalLoopRing> rings;  // as the rope runs through them

  float NominalLength() const { return nominalLength_; }
  float Length() const { return arcs_.Total(); }
  const std::vector<Vec3>& Points() const { return points_; }
  int PointCount() const { return static_cast<int>(points_.size()); }
  Vec3 PointLocal(int i) const { return points_[static_cast<std::size_t>(i)]; }

  // s runs from 0 to the nominal length.
  Vec3 EvalLocal(float s) const;
  Vec3 TangentLocal(float s) const;  // not normalised

 private:
  ArcLengths::Place PlaceAt(float s) const;

  std::vector<Vec3> points_;
  ArcLengths arcs_;
  float nominalLength_;
};

}  // namespace Doduva::Bola::Sim
