// How the giant eater takes what he has swallowed.
#pragma once

#include "game/Names.h"
#include "game/elements/BolaElementKind.h"
#include "game/people/head/RagdollHeadFoodSet.h"

namespace Doduva {

struct IEatManReactiveFace {
  virtual ~IEatManReactiveFace() = default;
  virtual void SwallowKind(ActiveRagdoll::EatenReactionKind kind) = 0;  // by what somebody wore for a head
  virtual bool SwallowBoundElement(Bola::BolaElementKind /*element*/) {
    return false;
  }  // false: it does nothing to him
};

}  // namespace Doduva
