// What the eyes do while somebody screams: they spin, or bulge and blink.
#pragma once

#include "engine/core/Fields.h"
#include "game/Names.h"
#include "game/people/face/reactions/FaceReactionKind.h"

namespace Doduva {

struct FaceReactionAnimation {
  FaceReactionKind kind = FaceReactionKind::None;
  float extraSeconds = 0;        // longer than the scream
  float fallbackSeconds = 1.2f;  // without a scream
  bool useUnscaledTime = true;   // slow motion doesn't slow screams either

  float spinRevolutionsPerSecond = 4.5f;
  float spinConeAngleDeg = 38;         // how wide the gaze circles
  bool spinRandomizeDirection = true;  // which eye turns which way; they always turn against each other

  float eyeScaleMultiplier = 1.4f;  // from 1.8 on the eyes hide the brows
  float eyeScaleRiseSeconds = 0.08f;
  float irisScaleMin = 0.85f;  // below 0.8 it sinks into the eye
  float irisScaleMax = 1.35f;  // above 1.4 it swallows the eye
  float irisPulseHz = 7;
  float blinkHz = 9;
  float blinkCloseRatio = 0.38f;     // 0..1 of a blink that the lids are closed
  float blinkClosedUpperRotX = 352;  // degrees of a closed lid; open ones stand near 300
  float blinkClosedLowerRotX = 4;    // and near 60

  FIELDS(kind, extraSeconds, fallbackSeconds, useUnscaledTime, spinRevolutionsPerSecond, spinConeAngleDeg,
         spinRandomizeDirection, eyeScaleMultiplier, eyeScaleRiseSeconds, irisScaleMin, irisScaleMax, irisPulseHz,
         blinkHz, blinkCloseRatio, blinkClosedUpperRotX, blinkClosedLowerRotX)
};

}  // namespace Doduva
