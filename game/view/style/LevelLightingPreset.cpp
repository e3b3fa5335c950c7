/*
 * Holds just the asset line of the preset, which is plain data.
 */
#include "game/view/style/LevelLightingPreset.h"

#include "engine/picture/Material.h"

namespace Doduva {

ASSET(LevelLightingPreset);

}  // namespace Doduva
