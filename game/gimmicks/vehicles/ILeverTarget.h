// A device with two directions that a lever switches between: the mine cart on its rail, the cannon's aim.
#pragma once

#include "engine/core/Event.h"
#include "game/Names.h"

namespace Doduva {

class ILeverTarget {
 public:
  virtual ~ILeverTarget() = default;
  virtual int Direction() const = 0;           // -1 or 1
  virtual Event<int>& DirectionChanged() = 0;  // with the one that now holds; not for the first
  virtual void Toggle() = 0;                   // to the other one; a device that can't ignores it
};

}  // namespace Doduva
