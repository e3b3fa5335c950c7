#include "game/people/bound/LevelBindReactionOverride.h"

#include "game/people/face/reactions/BindReactionSet.h"

namespace Doduva::Bola {

COMPONENT(LevelBindReactionOverride);  // waits for a level whose people all take it alike

}  // namespace Doduva::Bola
