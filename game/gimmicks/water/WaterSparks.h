// Where sparks dance on water under current, m in the world and as high as the point or box that is given.
#pragma once

#include <vector>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

class WaterSparks {
 public:
  static constexpr int MaxLit = 12;  // have a lamp

  // Evenly over a disc, the nearest first, and only those on the water. A reach of 0 is all of it. Fewer than wanted
  // where little of the disc is water.
  static std::vector<Vec3> Around(const Bounds& water, Vec3 origin, float reach, int count);
  static std::vector<Vec3> AllOver(const Bounds& water);  // one for each 4 m² and one more, on its surface
  static bool IsAbove(const Bounds& water, Vec3 point);   // or below it: heights don't matter
  static float ArrivalTime(float distance, float speed) { return speed > 0 ? std::max(distance, 0.0f) / speed : 0; }
};

}  // namespace Doduva
