// A rope that two people turn, and those who skip over it.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

class JumpRopeMath {
 public:
  // Share of the turn, 0..1.
  static float Phase01(float seconds, float period, float startPhase01);
  // On a circle about an axis; 0 is its lowest point.
  static Vec3 AnchorPosition(Vec3 center, Vec3 spinAxis, float radius, float phase01);
  // Where in his clip a jumper is now if he is to be at the top of his jump as the rope comes through.
  static float JumperPhase(float ropePhase01, float ropeBottomPhase01, float clipAirborne01);
  // m/s, whither the rope moves; along the fallback where it only moves up or down.
  static Vec3 LaunchVelocity(Vec3 ropeVelocity, Vec3 fallback, float minSpeed, float maxSpeed, float upSpeed);
  // m of a rope that just clears the ground between two hands so high.
  static float RequiredRestLength(float span, float handHeight, float groundClearance);
};

}  // namespace Doduva
