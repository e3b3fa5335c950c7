// How a heavy door moves that is flung up, falls over outward, hits the ground and settles. Angles are degrees from
// closed: 90 is upright, 180 flat outward, 270 hangs down outside. Times are seconds from the fling.
#pragma once

#include "game/Names.h"

namespace Doduva {

class HeavyDoorMath {
 public:
  static constexpr float RaiseSeconds = 0.22f, SettleSeconds = 0.15f;

  // Where a door of that length and thickness rests, hinged so high over the ground, m.
  static float LandingDeg(float hingeHeight, float reach, float thickness);
  static float LandSeconds(float landingDeg);  // when it hits the ground
  static float AngleDeg(float seconds, float landingDeg);
};

}  // namespace Doduva
