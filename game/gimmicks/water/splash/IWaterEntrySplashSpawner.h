// One thing that has fallen into water, and who shows it.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

struct WaterEntrySplashRequest {
  Vec3 point{};              // on the surface
  int stage = 0;             // 0..3
  float progress = 0;        // 0..1 within it
  float energy = 0;          // m²·(m/s)²
  float radius = 0;          // m, of the thing
  float verticalSpeed = 0;   // m/s downward
  bool followup = false;     // an arm or a leg of somebody who has just splashed
  Vec3 direction = Forward;  // level, where it was going
  float obliquity = 0;       // 0 straight down, 1 flat
  float scale = 1, countJitter = 1, heightJitter = 1;
  float delayJitter = 0;  // s
  float yawDeg = 0;       // of what has no direction of its own
  Color shallow, deep;    // the water's colours
};

class IWaterEntrySplashSpawner {
 public:
  virtual ~IWaterEntrySplashSpawner() = default;
  virtual void Spawn(const WaterEntrySplashRequest& request) = 0;
};

}  // namespace Doduva
