// How things dance, and what colours they do it in.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

class DanceFloorMath {
 public:
  struct Sway {
    float yawDeg, lift;  // degrees; m, never below the floor
  };
  static Sway EvaluateDanceSway(float time, float yawAmpDeg, float yawHz, float bounceAmp, float bounceHz);

  static Color HueToColor(float hue, float saturation, float value);  // see HueCycleTint::HueAt; value may pass 1
};

}  // namespace Doduva
