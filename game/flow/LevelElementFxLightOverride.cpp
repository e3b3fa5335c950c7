/*
 * Registers this component type with the engine and does nothing more.
 */
#include "game/flow/LevelElementFxLightOverride.h"

namespace Doduva {

COMPONENT(LevelElementFxLightOverride);

}  // namespace Doduva
