// Marks an object and all below it as something that nothing stands on, however flat it lies.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva {

class NotFloorSurface : public Component {
 public:
  static constexpr bool Single = true;
};

}  // namespace Doduva
