// How the rope of one throw behaves: the tuning of all throws, and the level's rules. Metres and seconds.
#pragma once

#include "game/rope/ThrowTuning.h"
#include "game/rope/loop/DownedWrapArm.h"

namespace Doduva::Bola::Sim {

struct BolaSimParams : ThrowTuning {
  static constexpr float ReferenceSubDt = 0.01f;  // s, the step for which the dampings are given

  int spinPulsesPerRev = 1;      // swishes heard in a turn
  int wrapPulsesPerTurn = 1;     // and slaps in a turn of the wrap
  float cinchAmount = 0.0075f;   // that the coils tighten
  bool weightAnchorFix = false;  // puts every coil exactly in place in the end
  float noiseSeed = 0;
  float weightRadius = 0;  // m; so high the ends lie on a floor

  // ---- Untidy coils
  float jitterRadius = 0;
  float jitterPhaseRad = 0;   // radians
  float jitterPitchFrac = 0;  // share of the pitch

  // ---- Rules of the level
  bool envHitEnabled = false;            // walls and floor stop the flight; the view looks for them
  bool physicsFallEnabled = false;       // a rope that missed falls to the floor instead of vanishing
  float envFloorGraceDistance = 0;       // that it may skim along a floor before it bounces; 0: none
  bool singleWrapBand = false;           // one compact band of coils, round the hit
  bool verticalStrokeClampWrap = false;  // a stroke along the target wraps it all the same: leaned across
  bool verticalStrokeLoopWrap = false;   // or lengthwise, in a vertical loop
  bool verticalLoopTangle = false;       // whose ends tangle round the limbs
  bool tiltBlendTangle = false;          // slanted strokes leave slanted coils and tangled ends
  DownedWrapArm downedWrap = DownedWrapArm::None;
};

}  // namespace Doduva::Bola::Sim
