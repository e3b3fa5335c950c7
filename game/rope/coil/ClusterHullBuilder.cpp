/*
 * Turns circles into a table of radii: for each row of a frame, how far a band stretched round
 * them lies from the row's centre in each direction. BuildRow and BuildRowInPlane fill one row and
 * differ in the plane they measure in; BuildRows runs either over all rows and can then fill the
 * empty ones from their neighbours. The circles of a row are those from its entry in rowStarts up
 * to the next entry. MarkBodyContact reads a finished table, so the radii must be built before it.
 * The functions for whole tables leave their output untouched when the sizes don't fit.
 */
#include "game/rope/coil/ClusterHullBuilder.h"

#include <algorithm>
#include <array>

namespace Doduva::Bola::Sim {

using namespace Engine;

namespace {

using Circle = ClusterHullBuilder::Circle;
using RowBuilder = decltype(ClusterHullBuilder::BuildRow);

constexpr int Bins = ClusterHullBuilder::ThetaBins;
constexpr float LeastRadius = 0.02f;   // metres, whatever the caller allows
// Later circles of a row still shape its radii, but don't count for contact.
constexpr int MaxContactCircles = 16;  // of a row, looked at for touching bodies

// Used both as the normals of a band and as the directions of the bins.
const std::array<Vec2, Bins> Directions = [] {
  std::array<Vec2, Bins> directions;
  for (int i = 0; i < Bins; ++i) {
    const float angle = static_cast<float>(i) * 2.0f * Pi / Bins;
    directions[i] = {std::cos(angle), std::sin(angle)};
  }
  return directions;
}();

// A band stretched round circles in a plane: how far it reaches in each of the directions.
class Band {
 public:
  // Keeps the farthest reach along each normal: a circle at (0.3, 0) with radius 0.2 reaches 0.5
  // along +x and -0.1 along -x. A negative reach means that the middle lies outside the band.
  void Add(Vec2 center, float radius) {
    for (int k = 0; k < Bins; ++k) reach_[k] = std::max(reach_[k], Dot(center, Directions[k]) + radius);
  }
  // From the middle of the plane to the band, along a unit direction.
  float DistanceAlong(Vec2 direction) const {
    float distance = Infinity;
    for (int k = 0; k < Bins; ++k) {
      const float cosine = Dot(direction, Directions[k]);
      // Each normal bounds the band by a straight edge, which the ray meets at reach / cosine:
      // reach 0.5 at cosine 0.5 gives 1.0. The nearest edge counts. Edges almost parallel to the
      // ray or facing away set no limit ahead.
      if (cosine > 0.01f) distance = std::min(distance, reach_[k] / cosine);
    }
    return distance;
  }

 private:
  // Minus infinity lets the first circle win even with a negative reach. A band without circles
  // keeps it, and AtLeast then turns the distance into the least radius.
  std::array<float, ClusterHullBuilder::NormalCount> reach_ = [] {
    std::array<float, ClusterHullBuilder::NormalCount> none;
    none.fill(-Infinity);
    return none;
  }();
};

// Infinite, NaN and negative distances all end up as the minimum.
float AtLeast(float minRadius, float radius) { return IsFinite(radius) && radius > minRadius ? radius : minRadius; }

Vec2 InPlane(const ClusterWrapFrame& frame, Vec3 offset) { return {Dot(offset, frame.refU), Dot(offset, frame.refV)}; }

bool HasCircles(std::span<const int> rowStarts, int row) { return rowStarts[row] < rowStarts[row + 1]; }

std::span<const Circle> CirclesOf(std::span<const Circle> circles, std::span<const int> rowStarts, int row) {
  if (!HasCircles(rowStarts, row)) return {};
  return circles.subspan(rowStarts[row], rowStarts[row + 1] - rowStarts[row]);
}

bool Fits(const ClusterWrapFrame& frame, std::size_t radii) {
  return radii >= static_cast<std::size_t>(frame.RowCount()) * Bins;
}

// The starts need one entry more than there are rows, as the last row ends where that entry says.
bool Fits(const ClusterWrapFrame& frame, std::span<const int> rowStarts, std::size_t radii) {
  return Fits(frame, radii) && rowStarts.size() > static_cast<std::size_t>(frame.RowCount());
}

void BuildRows(RowBuilder& build, std::span<const Circle> circles, std::span<const int> rowStarts,
               const ClusterWrapFrame& frame, float minRadius, std::span<float> outRadii, bool inheritEmptyRows) {
  if (!Fits(frame, rowStarts, outRadii.size())) return;
  const int rows = frame.RowCount();
  for (int row = 0; row < rows; ++row)
    build(CirclesOf(circles, rowStarts, row), frame, row, std::max(minRadius, LeastRadius), outRadii);
  // Has to follow the loop, since it copies radii that the loop writes.
  if (inheritEmptyRows) ClusterHullBuilder::InheritEmptyRows(rowStarts, rows, outRadii);
}

}  // namespace

// Measures on the ground: circles and directions are flattened to x and z, and the height of a
// circle is ignored. Doesn't check sizes itself; the table must hold this row.
void ClusterHullBuilder::BuildRow(std::span<const Circle> circles, const ClusterWrapFrame& frame, int row,
                                  float minRadius, std::span<float> outRadii) {
  const auto radii = outRadii.subspan(row * Bins, Bins);
  const Vec3 center = frame.RowCenter(row);
  Band band;
  for (const Circle& circle : circles)
    band.Add({circle.center.x - center.x, circle.center.z - center.z}, circle.radius);
  for (int j = 0; j < Bins; ++j) {
    const Vec3 direction = frame.refU * Directions[j].x + frame.refV * Directions[j].y;
    const Vec2 flat{direction.x, direction.z};
    const float length = Length(flat);  // below 1 where a leaning row runs up or down
    // Dividing by the length turns the distance on the ground back into one along the leaning
    // direction: 0.4 on the ground at length 0.5 is 0.8. A direction that runs almost straight up
    // has no ground distance to convert.
    radii[j] = length < 0.001f ? minRadius : AtLeast(minRadius, band.DistanceAlong(flat / length) / length);
  }
}

// Measures in the plane of the row itself, so a leaning frame needs no conversion. A circle's
// offset along the frame's axis is dropped, and its radius counts in full.
void ClusterHullBuilder::BuildRowInPlane(std::span<const Circle> circles, const ClusterWrapFrame& frame, int row,
                                         float minRadius, std::span<float> outRadii) {
  const auto radii = outRadii.subspan(row * Bins, Bins);
  const Vec3 center = frame.RowCenter(row);
  Band band;
  for (const Circle& circle : circles) band.Add(InPlane(frame, circle.center - center), circle.radius);
  for (int j = 0; j < Bins; ++j) radii[j] = AtLeast(minRadius, band.DistanceAlong(Directions[j]));
}

// Gives a row without circles the radii of the nearest row that has some. Only rows with circles
// of their own serve as source, so copies aren't passed on; with equal distance the lower index
// wins. If rows 0 and 4 have circles, row 2 copies row 0 and row 3 copies row 4.
void ClusterHullBuilder::InheritEmptyRows(std::span<const int> rowStarts, int rows, std::span<float> outRadii) {
  for (int row = 0; row < rows; ++row) {
    if (HasCircles(rowStarts, row)) continue;
    int nearest = -1;
    for (int other = 0; other < rows; ++other)
      if (HasCircles(rowStarts, other) && (nearest < 0 || std::abs(other - row) < std::abs(nearest - row)))
        nearest = other;
    // No row has circles, so there is nothing to copy for the others either.
    if (nearest < 0) return;
    std::copy_n(outRadii.begin() + nearest * Bins, Bins, outRadii.begin() + row * Bins);
  }
}

// Uses the same circles for every row, so no row is left to inherit.
void ClusterHullBuilder::BuildPolarRows(std::span<const Circle> circles, const ClusterWrapFrame& frame, float minRadius,
                                        std::span<float> outRadii) {
  if (!Fits(frame, outRadii.size())) return;
  for (int row = 0; row < frame.RowCount(); ++row)
    BuildRow(circles, frame, row, std::max(minRadius, LeastRadius), outRadii);
}

void ClusterHullBuilder::BuildPolarRows(std::span<const Circle> circles, std::span<const int> rowStarts,
                                        const ClusterWrapFrame& frame, float minRadius, std::span<float> outRadii,
                                        bool inheritEmptyRows) {
  BuildRows(BuildRow, circles, rowStarts, frame, minRadius, outRadii, inheritEmptyRows);
}

void ClusterHullBuilder::BuildPolarRowsInPlane(std::span<const Circle> circles, std::span<const int> rowStarts,
                                               const ClusterWrapFrame& frame, float minRadius,
                                               std::span<float> outRadii, bool inheritEmptyRows) {
  BuildRows(BuildRowInPlane, circles, rowStarts, frame, minRadius, outRadii, inheritEmptyRows);
}

// Weighs each bin by how near its point on the outline is to the edge of a circle. Where the band
// spans the space between two bodies the gap is wide and the weight low.
void ClusterHullBuilder::MarkBodyContact(std::span<const Circle> circles, std::span<const int> rowStarts,
                                         const ClusterWrapFrame& frame, std::span<const float> radii, float falloff,
                                         std::span<float> outWeights) {
  if (!Fits(frame, rowStarts, std::min(radii.size(), outWeights.size()))) return;
  for (int row = 0; row < frame.RowCount(); ++row) {
    std::span<const Circle> touching = CirclesOf(circles, rowStarts, row);
    touching = touching.first(std::min<std::size_t>(touching.size(), MaxContactCircles));
    const Vec3 center = frame.RowCenter(row);
    std::array<float, Bins> gaps;
    // A row without circles keeps these infinite gaps, which stand for no contact.
    gaps.fill(Infinity);
    for (const Circle& circle : touching) {
      const Vec2 body = InPlane(frame, circle.center - center);
      for (int j = 0; j < Bins; ++j)
        gaps[j] = std::min(gaps[j], Distance(Directions[j] * radii[row * Bins + j], body) - circle.radius);
    }
    // A gap of zero gives 1, and a gap as wide as falloff gives 0. The lower bound keeps a falloff
    // of zero from dividing by zero.
    for (int j = 0; j < Bins; ++j) outWeights[row * Bins + j] = 1.0f - SmoothStep01(gaps[j] / std::max(falloff, 1e-4f));
  }
}

}  // namespace Doduva::Bola::Sim
