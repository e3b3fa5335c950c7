// Lights of element effects, by the level's brightness.
#pragma once

#include "engine/core/Fields.h"
#include "game/Names.h"

namespace Doduva::Bola {

struct FxLightTuning {
  float elementFxDarkAnchor = 0.12f;  // ambient luminance
  float elementFxBrightAnchor = 0.7f;
  float elementFxBrightIntensityMul = 0.85f;
  float elementFxBrightRangeMul = 0.85f;
  float elementFxDarkIntensityMul = 1.6f;
  float elementFxDarkRangeMul = 1.35f;
  FIELDS(elementFxDarkAnchor, elementFxBrightAnchor, elementFxBrightIntensityMul, elementFxBrightRangeMul,
         elementFxDarkIntensityMul, elementFxDarkRangeMul)
};

}  // namespace Doduva::Bola
