// The frame of a surface that is described row by row: planes across an axis, and in each the outline of the
// bodies as radii round that axis.
#pragma once

#include "game/rope/coil/CylinderSurface.h"

namespace Doduva::Bola::Sim {

struct ClusterWrapFrame {
  Vec3 basePoint{};     // axial coordinate 0, world
  Vec3 axis{0, 1, 0};   // unit
  float height = 0;     // metres along the axis
  Vec3 refU{1, 0, 0};   // unit, across the axis: angle 0
  Vec3 refV{0, 0, -1};  // axis × refU: a quarter turn
  SharedRow zRows;      // ascending axial coordinates of the rows; the same array as the owner's

  ClusterWrapFrame() = default;
  // Straightens refU against the axis; a zero axis becomes world up.
  ClusterWrapFrame(Vec3 basePoint, Vec3 axis, float height, Vec3 refU, SharedRow zRows);

  int RowCount() const { return zRows ? static_cast<int>(zRows->size()) : 0; }
  Vec3 RowCenter(int row) const { return basePoint + axis * (*zRows)[row]; }
};

}  // namespace Doduva::Bola::Sim
