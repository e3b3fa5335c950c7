#include "game/elements/LevelElementFxLightOverride.h"

namespace Doduva {

COMPONENT(LevelElementFxLightOverride);

}  // namespace Doduva
