// Whatever in the water minds that current has gone through it.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

class IWaterShockReactor {
 public:
  virtual ~IWaterShockReactor() = default;
  virtual void OnWaterShock(const Bounds& water) = 0;  // also for what lies elsewhere
};

}  // namespace Doduva
