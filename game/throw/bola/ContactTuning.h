// What a flying bola does to whatever stands in its way.
#pragma once

#include "engine/core/Fields.h"
#include "engine/core/Layers.h"
#include "game/Names.h"

namespace Doduva::Bola {

struct ContactTuning {
  // ---- Loose bodies
  bool obstacleHitEnabled = true;
  LayerMask obstacleHitMask{Layers::All};
  float obstacleHitRadius = 0.25f;  // of the bola
  float obstacleHitImpulse = 2;     // N·s

  // ---- Walls and floors
  float envHitRadius = 0.05f;  // of the bola against floors and walls: small, so that only its middle touches
  LayerMask envHitMask{Layers::All};
  FIELDS(obstacleHitEnabled, obstacleHitMask, obstacleHitRadius, obstacleHitImpulse, envHitRadius, envHitMask)
};

}  // namespace Doduva::Bola
