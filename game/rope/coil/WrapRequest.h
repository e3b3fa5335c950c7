#pragma once

#include "engine/base/Maths.h"
#include "game/rope/coil/ChiralityMode.h"

namespace Doduva::Bola::Sim {

// All that the plan of a wrap goes by: the hit, the two weights at that moment, and the tuning.
// Lengths in metres, speeds in metres per second, arc coordinates from weight A.
struct WrapRequest {
  Engine::Vec3 hitPoint{};
  float sHit = 0;  // arc coordinate of the hit
  float cordLength = 0;
  float ropeRadius = 0;
  Engine::Vec3 weightAPos{}, weightBPos{};
  Engine::Vec3 weightAVel{}, weightBVel{};
  Engine::Vec3 flightDir{};
  Engine::Vec3 spinAxis{};
  float spinSign = 1;                                               // ±1
  float pitchMin = 0;                                               // advance along the axis per radian
  float pitchMaxFactor = 0;                                         // of the wrap radius
  float pitchMaxAbs = 0;                                            // 0 or less: no limit
  float dangleReserve = 0;                                          // rope left free at the end of each side
  float jitterRadius = 0, jitterPhaseRad = 0, jitterPitchFrac = 0;  // see WrapPath
  float jitterSeed = 0;                                             // of the wobble and of the tangles
  float maxTurnsPerSide = 0;
  float wrapCordScale = 1;  // how much longer the rope counts when coils are planned; at least 1
  ChiralityMode chirality = ChiralityMode::Physical;
  bool fullBodyWrap = false;                                // cover the whole height
  float coilSpacing = 0;                                    // between turns of a full-body wrap
  int maxTurnsCap = 0;                                      // of one side in a full-body wrap
  float turnsPerSideOverride = 0;                           // above 0: exactly so many turns, as for a bundle
  float coilSpacingOverride = 0;                            // between those turns
  bool weightAAtContact = false, weightBAtContact = false;  // the hit is at that end of the rope
  float floorAt = 0;                                        // along the axis: no coil lies lower
  bool centerBandOnHit = false;                             // one compact band round the hit
  bool verticalLoopTangle = false;                          // a vertical loop ends in tangles
  Engine::Vec3 tangleSagWorld{};                            // where those sag to; zero: nowhere
};

}  // namespace Doduva::Bola::Sim
