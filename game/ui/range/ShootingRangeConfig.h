// How the try-out range is entered, and how its targets come back.
#pragma once

#include "engine/core/Assets.h"
#include "game/Names.h"

namespace Doduva {

enum class ShootingRangeRestoreMode : int {
  Freeze = 0,  // the level behind it waits as it stands
  Rebuild = 1  // it is built anew afterwards: who was bound there isn't any more
};

class ShootingRangeConfig : public Asset {
 public:
  ShootingRangeRestoreMode restoreMode = ShootingRangeRestoreMode::Freeze;
  float entryQuietSeconds = 1.5f;     // after the last bola; 0: at once
  float respawnDelaySeconds = 3.2f;   // from a target's bind to the next target in its place
  float respawnDepthJitterM = 1.2f;   // that it may stand further back, at most
  bool shootingRangeEnabled = false;  // also where no level table says so
  FIELDS(restoreMode, entryQuietSeconds, respawnDelaySeconds, respawnDepthJitterM, shootingRangeEnabled)
};

}  // namespace Doduva
