#include "game/levels/clear/OffscreenForfeitMath.h"

#include "game/throw/BolaConfig.h"

namespace Doduva::Bola {

OffscreenForfeitMath::Params OffscreenForfeitMath::Params::Of(const BolaConfig* config) {
  if (!config) return {};
  return {.offscreenSeconds = config->offscreenForfeitSeconds,
          .margin = config->offscreenForfeitMargin,
          .fallDepth = config->offscreenForfeitFallDepth,
          .fallSeconds = config->offscreenForfeitFallSeconds,
          .farDistance = config->offscreenForfeitFarDistance,
          .farSeconds = config->offscreenForfeitFarSeconds};
}

bool OffscreenForfeitMath::IsOnScreen(Vec3 viewport, float margin) {
  const float beyond = std::max(margin, 0.0f);
  const auto isWithin = [beyond](float share) { return share >= -beyond && share <= 1 + beyond; };
  return viewport.z > 0 && isWithin(viewport.x) && isWithin(viewport.y);
}

bool OffscreenForfeitMath::Step(State& state, bool onScreen, bool fallen, bool far, float seconds, const Params& params) {
  if (state.forfeited) return false;
  seconds = std::max(seconds, 0.0f);
  state.everSeen |= onScreen;
  state.offscreenSeconds = onScreen || !state.everSeen ? 0 : state.offscreenSeconds + seconds;
  state.fallSeconds = fallen ? state.fallSeconds + seconds : 0;
  state.farSeconds = far ? state.farSeconds + seconds : 0;

  const auto isOver = [](float time, float limit) { return limit > 0 && time >= limit; };
  state.forfeited = isOver(state.offscreenSeconds, params.offscreenSeconds) || isOver(state.fallSeconds, params.fallSeconds) ||
                    isOver(state.farSeconds, params.farSeconds);
  return state.forfeited;
}

}  // namespace Doduva::Bola
