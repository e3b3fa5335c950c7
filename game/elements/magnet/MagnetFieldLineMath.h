// Field lines between two poles, in halves of the way between them: north at (−1, 0), south at (1, 0).
#pragma once

#include <vector>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class MagnetFieldLineMath {
 public:
  struct HalfLine {
    std::vector<Vec2> points;  // from the north pole on
    bool closed = false;       // it reached the middle, where the south pole's half meets it
  };
  // Leaves at that angle, 0 toward the other pole, and ends where it is so far away or in the middle.
  static HalfLine Trace(float emitRadians, float spacing, float maxRadius, float falloff);

  static float EmitAngle(int index, int count, float minDegrees, float maxDegrees);  // radians
  // How far from the middle lines are shown; 1 is a pole. Half length and reaches in metres.
  static float ResolveCutRadius(float halfLength, float ratio, float minReach, float maxReach, float limit);
};

}  // namespace Doduva::Bola
