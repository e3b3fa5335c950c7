// How a bound person struggles, flails, trembles and glares. Part of RagdollBindable's settings.
#pragma once

#include "engine/core/Fields.h"
#include "game/Names.h"

namespace Doduva::Bola {

class StruggleSettings {
 public:
  // Angles are degrees, times seconds, for a person of scale 1.
  // ---- Struggling with what is free
  bool enableStruggle = true;
  float struggleHeadAmplitudeDeg = 15;
  float struggleLegAmplitudeDeg = 25;
  float struggleArmAmplitudeDeg = 60;
  float struggleFrequencyHz = 2.5f;
  float struggleFreqJitter = 0.2f;  // 0..0.5: no two parts keep time
  float struggleDecayTime = 0;      // until it tires; 0: never
  float struggleSitUpDeg = 0;       // lying, it lifts its chest so far

  // ---- Struggling in a rope over head and legs
  float verticalLoopFlailArmDeg = 70;
  float verticalLoopFlailLegDeg = 55;
  float verticalLoopTangleArmDeg = 120;   // of free arms, when the rope's ends are tangled
  float verticalLoopCaughtArmDeg = 40;    // tugs of a caught arm,
  float verticalLoopCaughtThighDeg = 25;  // and of caught legs

  // ---- Trembling with rage
  bool enableBindHeadVibration = true;
  float bindHeadVibrationFrequencyHz = 12;
  float bindHeadVibrationTorque = 8;  // rad/s²

  // ---- Glaring at the camera
  bool enableGlareHeadAim = false;
  float glareHeadMaxAngleDeg = 35;
  Vec3 glareGazeAxis{0, 1, 0};  // where the face looks, in the head bone's space

  FIELDS(enableStruggle, struggleHeadAmplitudeDeg, struggleLegAmplitudeDeg, struggleArmAmplitudeDeg,
         struggleFrequencyHz, struggleFreqJitter, struggleDecayTime, struggleSitUpDeg, verticalLoopFlailArmDeg,
         verticalLoopFlailLegDeg, verticalLoopTangleArmDeg, verticalLoopCaughtArmDeg, verticalLoopCaughtThighDeg,
         enableBindHeadVibration, bindHeadVibrationFrequencyHz, bindHeadVibrationTorque, enableGlareHeadAim,
         glareHeadMaxAngleDeg, glareGazeAxis)
};

}  // namespace Doduva::Bola
