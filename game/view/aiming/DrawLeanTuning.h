// How the camera follows the finger while a stroke is drawn. Metres; real seconds.
#pragma once

#include "engine/core/Fields.h"
#include "game/Names.h"

namespace Doduva {

struct DrawLeanTuning {
  bool drawCameraLeanEnabled = true;  // toward the side at which the finger is held
  float drawLeanMaxYaw = 6;           // degrees at the edge
  float drawLeanMaxPitch = 0;         // degrees; without effect: the view only turns sideways
  float drawLeanEdgeZone = 0.75f;     // from here on the finger is at an edge: 0 the middle, 1 the edge of the screen
  float drawLeanPanSpeed = 12;        // degrees/s
  float drawLeanReturnTime = 0.2f;
  float drawTrackMaxOffset = 1.5f;  // where the camera slides along instead
  float drawTrackFollowTime = 0.18f;
  float drawTrackStartAnchorDepth = 10;  // what is so far away stays below the finger meanwhile
  FIELDS(drawCameraLeanEnabled, drawLeanMaxYaw, drawLeanMaxPitch, drawLeanEdgeZone, drawLeanPanSpeed,
         drawLeanReturnTime, drawTrackMaxOffset, drawTrackFollowTime, drawTrackStartAnchorDepth)
};

}  // namespace Doduva
