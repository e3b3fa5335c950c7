/*
 * Applies the ASSET macro to BindReactionSet and defines nothing else.
 */
#include "game/people/face/BindReactionSet.h"

#include "engine/sound/Sound.h"

namespace Doduva {

ASSET(BindReactionSet);

}  // namespace Doduva
