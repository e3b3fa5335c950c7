#include "game/people/bound/LevelBindReactionOverride.h"

#include "game/people/face/BindReactionSet.h"

namespace Doduva::Bola {

COMPONENT(LevelBindReactionOverride);

}  // namespace Doduva::Bola
