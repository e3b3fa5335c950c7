/*
 * Makes the list of reactions an asset type of the engine.
 */
#include "game/people/face/reactions/BindReactionSet.h"

#include "engine/sound/Sound.h"

namespace Doduva {

ASSET(BindReactionSet);

}  // namespace Doduva
