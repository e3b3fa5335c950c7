// How bright the lights of element effects are in a level, where its ambient light tells it wrong.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva {

enum class ElementFxLightOverrideMode : int { Auto = 0, ForceDark = 1, ForceBright = 2, Manual = 3 };

class LevelElementFxLightOverride : public Component {
 public:
  ElementFxLightOverrideMode mode = ElementFxLightOverrideMode::Auto;  // Auto: by the ambient light
  float manualIntensityMul = 1;                                        // at least 0.1
  float manualRangeMul = 1;  // 0.1 to 1.5: only so many lights fit into one picture
  FIELDS(mode, manualIntensityMul, manualRangeMul)

  ElementFxLightOverrideMode Mode() const { return mode; }
  float ManualIntensityMul() const { return manualIntensityMul; }
  float ManualRangeMul() const { return manualRangeMul; }
};

}  // namespace Doduva
