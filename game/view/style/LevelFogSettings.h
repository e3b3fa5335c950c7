// The fog of one level.
#pragma once

#include "engine/core/Fields.h"
#include "engine/picture/Camera.h"
#include "game/Names.h"

namespace Doduva {

struct LevelFogSettings {
  bool enabled = false;
  FogKind mode = FogKind::ExponentialSquared;
  Color color = GammaToLinear({167 / 255.0f, 185 / 255.0f, 253 / 255.0f});
  float density = 0.021f;                      // of the exponential kinds
  float startDistance = 0, endDistance = 300;  // m, of the linear kind
  FIELDS(enabled, mode, color, density, startDistance, endDistance)
};

}  // namespace Doduva
