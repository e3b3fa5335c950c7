// Feels the pull of a rope that is tied to it, in place of a body.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

class IRopeTensionReceiver {
 public:
  virtual ~IRopeTensionReceiver() = default;
  virtual void ReceiveRopeTension(Vec3 accel, Vec3 worldPoint) = 0;  // m/s², in every physics step of a taut rope
  virtual bool HoldsRope() const { return true; }  // false: can't follow any more, so the rope slips out of its hands
};

}  // namespace Doduva
