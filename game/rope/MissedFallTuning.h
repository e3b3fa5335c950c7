// How a rope that missed falls, bounces and comes to rest. Metres and seconds.
#pragma once

#include "engine/base/FieldList.h"

namespace Doduva::Bola::Sim {

struct MissedFallTuning {
  // ---- Off walls and floors in flight
  float envBounceRestitution = 0.45f;
  float envBounceMinNormalSpeed = 0.8f;  // m/s
  float envBounceNoise = 0.35f;

  // ---- In the fall
  float missedFallEndDragPerSec = 0.2f;    // of the weights
  float missedFallRopeDragPerSec = 1.2f;   // of the rope between
  float missedFallEndConstraintMass = 12;  // a weight against a point of the rope
  float missedFallFloorRestitution = 0.65f;
  float missedFallFloorBounceMinSpeed = 1.8f;  // m/s; a slower weight slides
  float missedFallBounceNoise = 0.25f;         // share of the speed thrown aside
  float missedFallSettleSpeed = 0.2f;          // m/s; slower is still
  int missedFallSettleFrames = 10;             // steps of stillness until it freezes
  float missedFallMaxDuration = 6;
  int missedFallSubsteps = 8;
  float missedFallReleaseSpeedScale = 1;
  float missedFallAirborneEndConstraintMass = 0.25f;  // a weight while the rope sags
  float missedFallReleaseNoise = 0.3f;
  float missedFallEndDragAsymmetry = 0;     // 0..0.95: one weight is held back more
  float missedFallEndConvergeSpeed = 0;     // m/s, of the weights toward each other
  float missedFallAirborneCompression = 0;  // 0..1, how far a sagging rope resists being pushed together
  bool missedFallSagOnBounce = true;
  float missedFallSagFloorApproach = 0;       // above the floor, where the sagging ends
  float missedFallSagFloorLookahead = 0.12f;  // or this long before the weights touch it
  bool missedFallSagBetweenBounces = true;
  int missedFallSagContactHoldSubsteps = 8;  // stiff for so long after each touch
  FIELDS(envBounceRestitution, envBounceMinNormalSpeed, envBounceNoise, missedFallEndDragPerSec,
         missedFallRopeDragPerSec, missedFallEndConstraintMass, missedFallFloorRestitution,
         missedFallFloorBounceMinSpeed, missedFallBounceNoise, missedFallSettleSpeed, missedFallSettleFrames,
         missedFallMaxDuration, missedFallSubsteps, missedFallReleaseSpeedScale, missedFallAirborneEndConstraintMass,
         missedFallReleaseNoise, missedFallEndDragAsymmetry, missedFallEndConvergeSpeed, missedFallAirborneCompression,
         missedFallSagOnBounce, missedFallSagFloorApproach, missedFallSagFloorLookahead, missedFallSagBetweenBounces,
         missedFallSagContactHoldSubsteps)
};

}  // namespace Doduva::Bola::Sim
