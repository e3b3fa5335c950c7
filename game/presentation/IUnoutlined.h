// Marks components whose renderers, and those below them, get no outline while the player draws: faces.
#pragma once

#include "game/Names.h"

namespace Doduva {

struct IUnoutlined {
  virtual ~IUnoutlined() = default;
};

}  // namespace Doduva
