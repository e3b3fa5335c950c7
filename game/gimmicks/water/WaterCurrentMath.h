// How fast a stream or a whirlpool runs, and how its surface sinks. Metres and m/s, whatever the heights.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

// A dip in the water, deepest in its middle.
struct WaterFunnel {
  Vec3 center{};
  float core = 0.5f;  // m; the smaller, the sharper the dip
  float radius = 2;   // m to where the water is level
  float depth = 0;    // m

  float DipAt(Vec3 point) const;  // m
  Vec3 NormalAt(Vec3 point) const;

 private:
  float Dip(float distance) const;
};

class WaterCurrentMath {
 public:
  // Fastest in the middle of the water, slower toward its banks by a share of 0 to 1.
  static Vec3 FlowVelocityAt(const Bounds& water, Vec3 point, Vec3 direction, float speed, float bankSlowdown);
  // Turns like a disc as far as its core, fastest at its edge; the inflow draws toward the middle.
  static Vec3 VortexVelocityAt(Vec3 center, Vec3 point, float swirl, float core, float inflow, bool clockwise);
  // m/s² that keep what turns with the water on its circle.
  static Vec3 VortexHoldAccel(Vec3 center, Vec3 point, Vec3 waterVelocity);
  static float SurgeDecay(float elapsed, float seconds) {  // 1 falling to 0; it lasts for ever when seconds is 0
    return seconds > 0 ? 1 - Clamp01(elapsed / seconds) : 1;
  }
};

}  // namespace Doduva
