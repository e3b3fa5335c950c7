#include "game/elements/look/LevelElementFxLightOverride.h"

namespace Doduva {

COMPONENT(LevelElementFxLightOverride);  // waits for a level whose light is misjudged

}  // namespace Doduva
