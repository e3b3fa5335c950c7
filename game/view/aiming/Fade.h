// Rises to 1 while it is on and falls back to 0, each in its own time. Ramps are s of real time.
#pragma once

#include "engine/core/Time.h"
#include "game/Names.h"

namespace Doduva {

class Fade {
 public:
  void Begin(float rampIn, float rampOut) {
    on_ = true;
    rampIn_ = std::max(rampIn, ShortestRamp);
    rampOut_ = std::max(rampOut, ShortestRamp);
  }
  void End() { on_ = false; }
  void Step() {
    share_ = MoveTowards(share_, on_ ? 1 : 0, Time::RealDelta() / (on_ ? rampIn_ : rampOut_));
  }  // once a frame

  float Share() const { return share_; }
  bool IsOver() const { return !on_ && share_ <= 0; }

 private:
  static constexpr float ShortestRamp = 1e-4f;

  bool on_ = false;
  float share_ = 0;
  float rampIn_ = 1, rampOut_ = 1;
};

}  // namespace Doduva
