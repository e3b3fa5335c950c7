/*
 * Holds nothing but the component's registration with the engine.
 */
#include "game/binding/LevelBindReactionOverride.h"

#include "game/faces/BindReactionSet.h"

namespace Doduva::Bola {

COMPONENT(LevelBindReactionOverride);

}  // namespace Doduva::Bola
