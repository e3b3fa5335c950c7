/*
 * Sorts an energy into a stage by the thresholds it has reached, and tells how far through that
 * stage it is.
 */
#include "game/gimmicks/water/splash/WaterEntrySplashMath.h"

#include <algorithm>

namespace Doduva {

WaterEntrySplashMath::Size WaterEntrySplashMath::SizeOf(float energy, const std::vector<float>& thresholds,
                                                        float topEnergy) {
  // Thresholds must ascend. One that is just met counts as passed: with 0.6, 4 and 12, energy 4 is
  // stage 2 at progress 0, and 8 is halfway.
  const auto passed = std::upper_bound(thresholds.begin(), thresholds.end(), energy) - thresholds.begin();
  const auto stage = std::min<std::ptrdiff_t>(passed, StageCount - 1);
  const float from = stage > 0 ? thresholds[static_cast<std::size_t>(stage - 1)] : 0;
  const bool isTop = stage == StageCount - 1 || stage == std::ssize(thresholds);
  const float to = isTop ? std::max(topEnergy, from + 0.01f) : thresholds[static_cast<std::size_t>(stage)];
  return {static_cast<int>(stage), InverseLerp(from, to, energy)};
}

}  // namespace Doduva
