/*
 * Registers VisualStyleDefinition with the asset system; the class adds no fields.
 */
#include "game/presentation/VisualStyleDefinition.h"

#include "game/presentation/LevelLightingPreset.h"
#include "game/presentation/VolumeProfile.h"

namespace Doduva {

ASSET(VisualStyleDefinition);

}  // namespace Doduva
