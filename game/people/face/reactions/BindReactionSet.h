// The ways in which people take being bound. Everybody picks one from the list.
#pragma once

#include <vector>

#include "engine/core/Assets.h"
#include "game/Names.h"
#include "game/people/face/reactions/BindReactionDefinition.h"

namespace Doduva {

class BindReactionSet : public Asset {
 public:
  std::vector<BindReactionDefinition> reactions;
  FIELDS(reactions)
};

}  // namespace Doduva
