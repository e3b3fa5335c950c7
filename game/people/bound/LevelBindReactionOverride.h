// Gives everybody in a level the same choice of reactions to being bound.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva {
class BindReactionSet;
}

namespace Doduva::Bola {

class LevelBindReactionOverride : public Component {
 public:
  std::shared_ptr<BindReactionSet> reactionSet;  // people's own unless set
  FIELDS(reactionSet)
};

}  // namespace Doduva::Bola
