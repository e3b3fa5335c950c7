/*
 * Registers LevelLightingPreset with the engine as an asset, nothing more.
 */
#include "game/presentation/LevelLightingPreset.h"

#include "engine/picture/Material.h"

namespace Doduva {

ASSET(LevelLightingPreset);

}  // namespace Doduva
