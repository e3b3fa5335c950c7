// The few values of a level that a level table may replace one by one, and which of them it replaces.
#pragma once

#include "engine/core/Fields.h"
#include "game/Names.h"

namespace Doduva {

struct LevelAbParams {
  bool testAutoFovFit = false;
  float autoFovFitMaxFov = 75;     // degrees
  float autoFovFitMargin = 0.06f;  // share of the screen on each side
  bool headBindFallFix = false;
  bool cameraShakeEnabled = false;
  bool cameraShakeOnBolaHit = false;
  bool bolaMissPhysics = false;
  bool bolaFloorGrace = false;
  bool wrapFxV2 = false;
  FIELDS(testAutoFovFit, autoFovFitMaxFov, autoFovFitMargin, headBindFallFix, cameraShakeEnabled, cameraShakeOnBolaHit,
         bolaMissPhysics, bolaFloorGrace, wrapFxV2)
};

// The same names; true: the table's value replaces the level's.
struct LevelAbParamsMask {
  bool testAutoFovFit = false;
  bool autoFovFitMaxFov = false;
  bool autoFovFitMargin = false;
  bool headBindFallFix = false;
  bool cameraShakeEnabled = false;
  bool cameraShakeOnBolaHit = false;
  bool bolaMissPhysics = false;
  bool bolaFloorGrace = false;
  bool wrapFxV2 = false;
  FIELDS(testAutoFovFit, autoFovFitMaxFov, autoFovFitMargin, headBindFallFix, cameraShakeEnabled, cameraShakeOnBolaHit,
         bolaMissPhysics, bolaFloorGrace, wrapFxV2)
};

}  // namespace Doduva
