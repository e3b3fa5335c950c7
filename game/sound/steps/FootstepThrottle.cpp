/*
 * Grants a step when the last one is long enough ago and fewer than the allowed number still
 * sound.
 */
#include "game/sound/steps/FootstepThrottle.h"

#include <algorithm>

namespace Doduva {

bool FootstepThrottle::TryClaim(float now, float duration, float minInterval, int maxConcurrent) {
  if (now - lastTime_ < minInterval) return false;
  std::erase_if(endTimes_, [&](float end) { return now >= end; });
  // A limit below 1 counts as 1. Refusals don't restart the interval.
  if (static_cast<int>(endTimes_.size()) >= std::max(maxConcurrent, 1)) return false;
  endTimes_.push_back(now + std::max(duration, 0.0f));
  lastTime_ = now;
  return true;
}

int FootstepThrottle::ActiveCount(float now) const {
  return static_cast<int>(std::count_if(endTimes_.begin(), endTimes_.end(), [&](float end) { return end > now; }));
}

}  // namespace Doduva
