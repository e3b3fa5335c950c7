#include "game/elements/LevelElementFxLightOverride.h"

namespace Doduva {

COMPONENT(LevelElementFxLightOverride);  // waits for a level whose light is misjudged

}  // namespace Doduva
