/*
 * Runs three clocks for a target, for being out of sight, fallen and far away; whichever reaches
 * its limit first puts it out.
 */
#include "game/levels/clear/OffscreenForfeitMath.h"

#include "game/levels/clear/ForfeitTuning.h"

namespace Doduva::Bola {

bool OffscreenForfeitMath::IsOnScreen(Vec3 viewport, float margin) {
  const float beyond = std::max(margin, 0.0f);
  const auto isWithin = [beyond](float share) { return share >= -beyond && share <= 1 + beyond; };
  // With a margin of 0.1, shares from -0.1 to 1.1 count. What lies behind the camera can have such
  // shares too, hence the test of z.
  return viewport.z > 0 && isWithin(viewport.x) && isWithin(viewport.y);
}

bool OffscreenForfeitMath::Step(State& state, bool onScreen, bool fallen, bool far, float seconds,
                                const ForfeitTuning& tuning) {
  if (state.forfeited) return false;
  seconds = std::max(seconds, 0.0f);
  state.everSeen |= onScreen;
  state.offscreenSeconds = onScreen || !state.everSeen ? 0 : state.offscreenSeconds + seconds;
  state.fallSeconds = fallen ? state.fallSeconds + seconds : 0;
  state.farSeconds = far ? state.farSeconds + seconds : 0;

  // A limit of 0 switches its clock off, unlike in DownedForfeitMath, where it means at once.
  const auto isOver = [](float time, float limit) { return limit > 0 && time >= limit; };
  state.forfeited = isOver(state.offscreenSeconds, tuning.offscreenForfeitSeconds) ||
                    isOver(state.fallSeconds, tuning.offscreenForfeitFallSeconds) ||
                    isOver(state.farSeconds, tuning.offscreenForfeitFarSeconds);
  return state.forfeited;
}

}  // namespace Doduva::Bola
