/*
 * Registers BindReactionSet with the asset system.
 */
#include "game/faces/BindReactionSet.h"

#include "engine/sound/Sound.h"

namespace Doduva {

ASSET(BindReactionSet);

}  // namespace Doduva
