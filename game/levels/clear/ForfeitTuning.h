// When people have left the play. Metres and seconds.
#pragma once

#include "engine/core/Fields.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Doduva::Bola {

struct ForfeitTuning {
  // ---- Out of sight
  float offscreenForfeitSeconds = 3;     // out of sight, once they have been seen
  float offscreenForfeitMargin = 0.1f;   // share of the screen beyond its edges that counts as seen
  float offscreenForfeitFallDepth = 30;  // below the camera
  float offscreenForfeitFallSeconds = 1;
  float offscreenForfeitFarDistance = 30;  // from the camera; 0: never too far
  float offscreenForfeitFarSeconds = 2;

  // ---- On the ground
  float downedForfeitSeconds = 4;           // lying down
  float downedForfeitNoRecoverSeconds = 0;  // for those who can't get up any more; negative: never
  float downedForfeitTiltDeg = 60;          // from upright, that counts as lying
  float downedForfeitBindGraceSeconds = 3;  // after a wrap has begun, in which it doesn't
  Ref<SceneObject> downedForfeitStunFx;     // stars over their heads; none: no stars
  float downedForfeitStunHeight = 0.3f;
  float downedForfeitStunScale = 0.45f;
  FIELDS(offscreenForfeitSeconds, offscreenForfeitMargin, offscreenForfeitFallDepth, offscreenForfeitFallSeconds,
         offscreenForfeitFarDistance, offscreenForfeitFarSeconds, downedForfeitSeconds, downedForfeitNoRecoverSeconds,
         downedForfeitTiltDeg, downedForfeitBindGraceSeconds, downedForfeitStunFx, downedForfeitStunHeight,
         downedForfeitStunScale)
};

}  // namespace Doduva::Bola
