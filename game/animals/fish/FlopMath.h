// How a fish on dry land kicks.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

class FlopMath {
 public:
  static float NextInterval(float baseInterval, float jitter, float random01);  // s
  // Back to the anchor once it has drifted too far, m; 0 lets it go anywhere.
  static Vec3 ResolveBias(Vec3 current, Vec3 anchor, Vec3 defaultBias, float maxDrift);
  static bool HasFallenOff(float probeY, float groundY, float fallStopDepth) {
    return fallStopDepth > 0 && probeY - groundY < -fallStopDepth;
  }
  // m/s: up, and along the bias, turned to either side by up to the spread.
  static Vec3 Impulse(float upSpeed, float lateralSpeed, Vec3 biasDirection, float spread01, float random01);
};

}  // namespace Doduva
