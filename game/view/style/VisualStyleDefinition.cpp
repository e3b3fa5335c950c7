/*
 * Holds just the asset line of the style, which is plain data.
 */
#include "game/view/style/VisualStyleDefinition.h"

#include "game/view/style/LevelLightingPreset.h"
#include "game/view/style/VolumeProfile.h"

namespace Doduva {

ASSET(VisualStyleDefinition);

}  // namespace Doduva
