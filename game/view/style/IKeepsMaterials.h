// Marks components whose renderers, and those below them, no style dresses anew: the giant eater's face.
#pragma once

#include "game/Names.h"

namespace Doduva {

struct IKeepsMaterials {
  virtual ~IKeepsMaterials() = default;
};

}  // namespace Doduva
