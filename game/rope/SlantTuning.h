// Strokes along the target, or slanted to it. Degrees are measured from the target's axis.
#pragma once

#include "engine/base/FieldList.h"

namespace Doduva::Bola::Sim {

struct SlantTuning {
  // ---- Along it they bounce off,
  bool bounceEnabled = true;  // they don't wrap it
  float bounceTiltDeg = 55;   // from this angle between the stroke's axis and the target's
  float bounceSpeedFactor = 0.35f;
  float bounceSpinFactor = 0.3f;
  float bounceUpSpeed = 3.5f;  // m/s
  float bounceGravity = 5;     // m/s²
  float bounceLifetime = 1.2f;
  float verticalStrokeClampTiltDeg = 44;  // or they wrap it leaned across, this far from its axis,
  float downedAlignTiltDeg = 30;          // a lying body this far

  // ---- Slanted coils with tangled ends
  float tiltBlendCleanDeg = 10;     // none up to here
  float tiltBlendFullDeg = 45;      // full from here
  float tiltBlendTurnTiltDeg = 25;  // of single turns
  float tiltBlendJitterScale = 2;   // on the untidiness of the coils
  float tiltBlendCatchMinW = 0.7f;  // 0..1: from here the ends catch on a limb; above 1 never
  float clusterTiltBlendScale = 1;  // 0..1, on bundles
  float clusterTiltBlendMaxSwing = 0.15f;
  int clusterTiltBlendMaxLoops = 2;
  FIELDS(bounceEnabled, bounceTiltDeg, bounceSpeedFactor, bounceSpinFactor, bounceUpSpeed, bounceGravity,
         bounceLifetime, verticalStrokeClampTiltDeg, downedAlignTiltDeg, tiltBlendCleanDeg, tiltBlendFullDeg,
         tiltBlendTurnTiltDeg, tiltBlendJitterScale, tiltBlendCatchMinW, clusterTiltBlendScale,
         clusterTiltBlendMaxSwing, clusterTiltBlendMaxLoops)
};

}  // namespace Doduva::Bola::Sim
