// What becomes of a bola that missed. Metres and seconds.
#pragma once

#include "engine/core/Fields.h"
#include "game/Names.h"

namespace Doduva::Bola {

struct MissTuning {
  bool bolaMissPhysics = false;        // a missed bola falls as a rope and stays on the floor
  bool bolaFloorGrace = false;         // a bola that touches the floor slides on and may still wrap
  float envFloorGraceDistance = 1.2f;  // so far
  float missedWeightScale = 0.6f;      // that the weights shrink to
  float missedWeightShrinkTime = 0.15f;

  // ---- It vanishes
  float missedFallOffscreenCullMargin = 0.15f;  // share of the screen beyond which it vanishes; negative: never
  float missedFallCullDepthBelowCamera = 25;    // 0: never
  float missedFallCullBelowFloor = 2;           // 0: never

  // ---- The floor below it
  bool missedFallFloorProbeSticky = true;  // where no floor is found, the last one counts
  float missedFallFloorProbeDistance = 60;
  FIELDS(bolaMissPhysics, bolaFloorGrace, envFloorGraceDistance, missedWeightScale, missedWeightShrinkTime,
         missedFallOffscreenCullMargin, missedFallCullDepthBelowCamera, missedFallCullBelowFloor,
         missedFallFloorProbeSticky, missedFallFloorProbeDistance)
};

}  // namespace Doduva::Bola
