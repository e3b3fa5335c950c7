// Notices that somebody who means to get on doesn't: before a wall, a block of ice, another's back. What counts is the
// way that he has really made.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

class StuckWatch {
 public:
  void Begin();  // another way now; turning round takes a moment
  // Every frame or step: whether he has been slower than that (m/s) for so many seconds.
  bool IsStuck(Vec3 at, float leastSpeed, float patience = 0.3f);

 private:
  Vec3 last_{Infinity, 0, 0};            // over the ground
  float begunAt_ = 0, slowSeconds_ = 0;  // s
};

}  // namespace Doduva
