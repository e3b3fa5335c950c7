// Where fish hang along a line, and how they fly off it onto the land.
#pragma once

#include <span>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

// Shares of a line are 0 at the rod's tip and 1 at the hook.
class FishSchoolMath {
 public:
  static float SampleLength(std::span<const Vec3> points);  // m
  static Vec3 SampleByArc01(std::span<const Vec3> points, float t01);
  static float MinSpan01(int count, float minSpacing, float lineLength);  // share that so many fish need
  // Where they begin: nearer to the rod's tip than desired when they need the room.
  static float ResolveSpan01(int count, float minSpacing, float lineLength, float desiredFrom01, float to01);
  static float SubmergedFrom01(std::span<const Vec3> points,
                               float waterY);  // where the line enters the water; 1: never
  static float FollowerArc01(int index, int count, float from01, float to01);
  // m/s for a throw to a place, over a top so many m above the higher end. Slower than asked it falls short.
  static Vec3 LandingToss(Vec3 from, Vec3 to, float gravity, float maxHorizontalSpeed, float apexRise);
};

}  // namespace Doduva
