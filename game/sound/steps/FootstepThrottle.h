// Keeps the steps of a crowd from becoming a noise.
#pragma once

#include <limits>
#include <vector>

#include "game/Names.h"

namespace Doduva {

class FootstepThrottle {
 public:
  // All in s of real time. False: this one isn't played.
  bool TryClaim(float now, float duration, float minInterval, int maxConcurrent);
  int ActiveCount(float now) const;

 private:
  std::vector<float> endTimes_;  // of those that sound
  float lastTime_ = -std::numeric_limits<float>::infinity();
};

}  // namespace Doduva
