/*
 * Answers questions about a closed outline of (u, v) points and, apart from that, about a grid of
 * body radii. The constructor measures every edge once into arcs_; after that SegmentOf turns an
 * arc into an edge and a fraction along it, from which points and tangents follow, and NearestArc
 * goes the other way. Radii read as 0 until AttachBody has supplied a grid.
 */
#include "game/rope/loop/VerticalLoopSection.h"

#include <algorithm>

namespace Doduva::Bola::Sim {

using namespace Engine;

float VerticalLoopBandLine::CenterAt(float v) const {
  return headHeight > 1e-4f ? Clamp01(v / headHeight) * headLateral : 0.0f;
}

float VerticalLoopBandLine::CenterSlopeAt(float v) const {
  return headHeight > 1e-4f && v > 0.0f && v < headHeight ? headLateral / headHeight : 0.0f;
}

float VerticalLoopBandLine::TiltAt(float v) const {
  // Without tiltBelow the line stays upright under the pivot, and it has no jump there because the
  // lean starts from 0. With slope 0.5 and pivot 1, v = 1.4 gives 0.2, while v = 0.6 gives 0, or
  // -0.2 with tiltBelow.
  if (tiltSlope == 0.0f || (!tiltBelow && v < tiltPivot)) return 0.0f;
  return tiltSlope * (v - tiltPivot);
}

float VerticalLoopBandLine::TiltSlopeAt(float v) const { return tiltBelow || v > tiltPivot ? tiltSlope : 0.0f; }

VerticalLoopSection::VerticalLoopSection(const VerticalLoopFrame& frame, const VerticalLoopBandLine& band,
                                         std::vector<Vec2> outline, float ropeRadius)
    : frame(frame), band(band), points(std::move(outline)), ropeRadius(ropeRadius), arcs_(points.size()) {
  for (std::size_t i = 0; i < points.size(); ++i) {
    // The modulo adds the closing edge. With slope 0.75 an edge that rises 4 also shifts 3
    // sideways and so measures 5.
    const Vec2 from = points[i], to = points[(i + 1) % points.size()];
    // Measured on the leaning plane. The bend toward the head and the spread of the strands don't count.
    arcs_.Add(Length(Vec3(to - from, band.TiltAt(to.y) - band.TiltAt(from.y))));
  }
}

void VerticalLoopSection::AttachBody(float bottom, float top, float axis, std::vector<float> grid, int rows, int cols,
                                     std::vector<VerticalLoopArm> arms) {
  bodyBottom = bottom;
  bodyTop = top;
  axisLateral = axis;
  bodyGrid_ = std::move(grid);
  bodyRows_ = rows;
  bodyCols_ = cols;
  armsLocal = std::move(arms);
}

Vec3 VerticalLoopSection::SpinAxis() const {
  // The leaning plane holds the direction up + lateral * tiltSlope, and its dot product with this
  // vector is tiltSlope - tiltSlope = 0.
  return band.tiltSlope == 0.0f ? frame.lateral : Normalize(frame.lateral - frame.up * band.tiltSlope);
}

float VerticalLoopSection::BandWidth() const {
  const float width = std::max(0.0f, Narrowest() - 2.0f * ropeRadius);
  return maxBand > 0.0f ? std::min(width, maxBand) : width;
}

ArcLengths::Place VerticalLoopSection::SegmentOf(float arc) const {
  return arcs_.Locate(Perimeter() > 1e-6f ? Repeat(arc, Perimeter()) : 0.0f);
}

Vec2 VerticalLoopSection::EvalArc(float arc) const {
  const auto [i, t] = SegmentOf(arc);
  return Lerp(points[i], points[(i + 1) % points.size()], t);
}

Vec2 VerticalLoopSection::TangentArc(float arc) const {
  const int i = SegmentOf(arc).piece;
  const Vec2 direction = Normalize(points[(i + 1) % points.size()] - points[i]);
  return direction == Vec2() ? Vec2(0, 1) : direction;
}

float VerticalLoopSection::NearestArc(Vec2 uv) const {
  float nearest = Infinity, arc = 0.0f;
  for (std::size_t i = 0; i < points.size(); ++i) {
    const Vec2 edge = points[(i + 1) % points.size()] - points[i];
    const float squared = LengthSquared(edge);
    const float t = squared > 1e-12f ? Clamp01(Dot(uv - points[i], edge) / squared) : 0.0f;
    // Distance ignores the lean, but the arc returned includes it. On a tie the earlier edge wins.
    const float distance = LengthSquared(uv - (points[i] + edge * t));
    if (distance >= nearest) continue;
    nearest = distance;
    arc = arcs_.At({static_cast<int>(i), t});
  }
  return arc;
}

float VerticalLoopSection::BodyRadiusAt(float v, float angle) const {
  if (!HasBody()) return 0.0f;
  // fmin, so that not-a-number lands in the grid too
  const float column = Repeat(angle, 2.0f * Pi) / (2.0f * Pi) * static_cast<float>(bodyCols_);
  const int left = static_cast<int>(std::fmin(column, static_cast<float>(bodyCols_ - 1)));
  // The last column blends back into the first, which closes the circle.
  const int right = (left + 1) % bodyCols_;
  const float across = column - static_cast<float>(left);

  const float height = std::max(bodyTop - bodyBottom, 1e-4f);
  const float row = Clamp01((v - bodyBottom) / height) * static_cast<float>(bodyRows_ - 1);
  // Stops one row short of the last so that a row above always exists. With 32 rows the very top
  // gives row 31, below 30 and weight 1, which is exactly the last row.
  const int below = static_cast<int>(std::fmin(row, static_cast<float>(bodyRows_ - 2)));

  const float* low = &bodyGrid_[below * bodyCols_];
  const float* high = low + bodyCols_;
  return Lerp(Lerp(low[left], low[right], across), Lerp(high[left], high[right], across),
              row - static_cast<float>(below));
}

float VerticalLoopSection::MeanBodyRadiusAt(float v) const {
  if (!HasBody()) return 0.0f;
  float sum = 0.0f;
  for (int k = 0; k < bodyCols_; ++k)
    sum += BodyRadiusAt(v, static_cast<float>(k) * 2.0f * Pi / static_cast<float>(bodyCols_));
  return sum / static_cast<float>(bodyCols_);
}

}  // namespace Doduva::Bola::Sim
