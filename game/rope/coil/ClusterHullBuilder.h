// The line that a stretched band takes round the bodies of a bundle, row by row: 48 radii round the frame's axis
// for each row, one after another. Bodies are circles in the rows; those of row i are the circles from
// rowStarts[i] up to rowStarts[i + 1]. Arrays that are too short for the frame's rows are left alone.
#pragma once

#include <span>

#include "game/rope/coil/ClusterWrapFrame.h"

namespace Doduva::Bola::Sim {

class ClusterHullBuilder {
 public:
  static constexpr int ThetaBins = 48;    // radii in a row, 7.5° apart from refU toward refV
  static constexpr int NormalCount = 48;  // directions in which the band is pulled

  struct Circle {
    Vec3 center{};  // world
    float radius = 0;
  };

  // Seen from above, also for a leaning frame: every row round all circles, or each round its own.
  static void BuildPolarRows(std::span<const Circle> circles, const ClusterWrapFrame& frame, float minRadius,
                             std::span<float> outRadii);
  // inheritEmptyRows: rows without circles copy the nearest row that has some.
  static void BuildPolarRows(std::span<const Circle> circles, std::span<const int> rowStarts,
                             const ClusterWrapFrame& frame, float minRadius, std::span<float> outRadii,
                             bool inheritEmptyRows);
  // In the frame's own planes.
  static void BuildPolarRowsInPlane(std::span<const Circle> circles, std::span<const int> rowStarts,
                                    const ClusterWrapFrame& frame, float minRadius, std::span<float> outRadii,
                                    bool inheritEmptyRows);

  // One row round these circles. Radii are those of all rows.
  static void BuildRow(std::span<const Circle> circles, const ClusterWrapFrame& frame, int row, float minRadius,
                       std::span<float> outRadii);
  static void BuildRowInPlane(std::span<const Circle> circles, const ClusterWrapFrame& frame, int row, float minRadius,
                              std::span<float> outRadii);
  static void InheritEmptyRows(std::span<const int> rowStarts, int rows, std::span<float> outRadii);

  // How closely each point of the outline lies on a body: 1 touching, 0 from falloff metres away.
  static void MarkBodyContact(std::span<const Circle> circles, std::span<const int> rowStarts,
                              const ClusterWrapFrame& frame, std::span<const float> radii, float falloff,
                              std::span<float> outWeights);
};

}  // namespace Doduva::Bola::Sim
