// The outline on which a rope runs once round a standing person: over the head, down the front, between the
// legs and up the back. Beside the outline it knows how thick the body is, for the tangle of the rope's ends.
// A frame-only section has no outline: it carries the tangles of an ordinary coil, and no arc may be asked of it.
#pragma once

#include <algorithm>
#include <vector>

#include "game/rope/coil/ArcLengths.h"
#include "game/rope/loop/VerticalLoopArm.h"
#include "game/rope/loop/VerticalLoopFrame.h"

namespace Doduva::Bola::Sim {

using Engine::Vec2;

// The middle of the rope band, x at every height v: it bends toward the head and may lean to one side.
struct VerticalLoopBandLine {
  float headLateral = 0;   // x of the head's centre
  float headHeight = 0;    // v of the head's centre
  float tiltSlope = 0;     // lean of the loop's plane, dx per dv
  float tiltPivot = 0;     // v at which the lean starts
  bool tiltBelow = false;  // the plane leans below the pivot too

  float CenterAt(float v) const;  // the bend alone
  float CenterSlopeAt(float v) const;
  float TiltAt(float v) const;  // the lean alone
  float TiltSlopeAt(float v) const;
  float At(float v) const { return CenterAt(v) + TiltAt(v); }
};

class VerticalLoopSection {
 public:
  VerticalLoopFrame frame;
  VerticalLoopBandLine band;
  std::vector<Vec2> points;                        // the outline, (u, v) in order; the last point joins the first
  float ropeRadius = 0;                            // by which the outline stands off the body
  float headWidth = 0;                             // of the body at the head's centre, to the sides
  float thighGap = 0;                              // between the thighs where the loop passes
  float thighLateralMin = 0, thighLateralMax = 0;  // x of their middles there
  float thighRadius = 0;
  float maxBand = 0;  // widest band of rope strands; 0 or less: no limit

  // The body round its own axis, set by AttachBody
  float bodyBottom = 0, bodyTop = 0;       // v of the first and last row of radii
  float axisLateral = 0;                   // x of the body's axis
  std::vector<VerticalLoopArm> armsLocal;  // in loop coordinates, none missing

  VerticalLoopSection() = default;
  VerticalLoopSection(const VerticalLoopFrame& frame, const VerticalLoopBandLine& band, std::vector<Vec2> points,
                      float ropeRadius);

  // Radii of the body, rows (at least 2) from bottom to top, each going round from forward by way of lateral.
  void AttachBody(float bottom, float top, float axisLateral, std::vector<float> grid, int rows, int cols,
                  std::vector<VerticalLoopArm> armsLocal = {});
  bool HasBody() const { return !bodyGrid_.empty(); }

  Vec3 SpinAxis() const;  // normal of the leaning plane: the axis the weights circle about
  float Perimeter() const { return arcs_.Total(); }
  float Narrowest() const { return std::min(headWidth, thighGap); }
  float BandWidth() const;  // the widest band that passes both over the head and between the thighs

  // Arcs start at point 0 and wrap round.
  Vec2 EvalArc(float arc) const;
  Vec2 TangentArc(float arc) const;  // unit
  float NearestArc(Vec2 uv) const;
  ArcLengths::Place SegmentOf(float arc) const;

  float BodyRadiusAt(float v, float angle) const;  // radians round the body's axis, 0 forward, π/2 lateral
  float MeanBodyRadiusAt(float v) const;

 private:
  ArcLengths arcs_;  // once round, from point 0 back to it
  std::vector<float> bodyGrid_;
  int bodyRows_ = 0, bodyCols_ = 0;
};

}  // namespace Doduva::Bola::Sim
