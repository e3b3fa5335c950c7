// What the picture does while a stroke is drawn.
#pragma once

#include "engine/core/Fields.h"
#include "game/Names.h"

namespace Doduva::Bola {

struct DrawFxTuning {
  float drawFxArmDelay = 0.15f;     // real seconds that the finger is down before they set in; swipes stay without
  float drawFxArmMinDragRatio = 0;  // share of the screen's height that it must have moved, too

  bool drawSlowEnabled = true;
  float drawSlowScale = 0.4f;
  float drawSlowRampTime = 0.08f;     // real seconds, like all ramps here
  bool slowMoEmphasisEnabled = true;  // zoom and dark corners
  float slowMoZoomFovDelta = 6;       // degrees
  float slowMoVignetteAlpha = 0.45f;
  float slowMoEmphasisRampInTime = 0.12f;
  float slowMoEmphasisRampOutTime = 0.18f;

  bool drawDimEnabled = true;  // of everything but the targets
  float drawDimAmount = 0.7f;
  Color drawDimColor{0, 0, 0, 1};
  float drawDimRampInTime = 0.12f;
  float drawDimRampOutTime = 0.18f;
  bool drawOutlineEnabled = true;    // round the targets
  float drawOutlineWidthPx1080 = 3;  // pixels on a screen 1080 high
  Color drawOutlineColor{1, 1, 1, 1};
  float drawOutlineAlpha = 1;
  float drawOutlineDepthBias = 0;  // negative: toward the camera
  FIELDS(drawFxArmDelay, drawFxArmMinDragRatio, drawSlowEnabled, drawSlowScale, drawSlowRampTime, slowMoEmphasisEnabled,
         slowMoZoomFovDelta, slowMoVignetteAlpha, slowMoEmphasisRampInTime, slowMoEmphasisRampOutTime, drawDimEnabled,
         drawDimAmount, drawDimColor, drawDimRampInTime, drawDimRampOutTime, drawOutlineEnabled, drawOutlineWidthPx1080,
         drawOutlineColor, drawOutlineAlpha, drawOutlineDepthBias)
};

}  // namespace Doduva::Bola
