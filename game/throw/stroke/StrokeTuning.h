// What a stroke of the finger makes of the throw. Lengths in metres unless they say otherwise.
#pragma once

#include "engine/core/Fields.h"
#include "game/Names.h"

namespace Doduva::Bola {

struct StrokeTuning {
  float drawPlaneDistance = 1.2f;  // of drag line and thrown bola, in front of the camera
  float minDrawPixels = 40;        // a shorter stroke is a tap
  float samplePixelSpacing = 8;    // unused
  float drawLenNormMin = 0.15f;    // share of the screen's height that gives the shortest cord
  float drawLenNormMax = 0.8f;     // and the longest
  float cordLengthMin = 2;         // of the shortest stroke
  float cordLengthMax = 3.5f;      // of the longest

  // ---- Whom it was drawn over
  float aimIntentLineMarginNorm = 0.02f;   // share of the screen's height that it may pass beside
  float aimIntentOnScreenMin = 0;          // a person counts as seen when a larger share of the body is
  float aimIntentRapidFireSeconds = 0.5f;  // real seconds after a throw in which the next one wraps whom it meets
  FIELDS(drawPlaneDistance, minDrawPixels, samplePixelSpacing, drawLenNormMin, drawLenNormMax, cordLengthMin,
         cordLengthMax, aimIntentLineMarginNorm, aimIntentOnScreenMin, aimIntentRapidFireSeconds)
};

}  // namespace Doduva::Bola
