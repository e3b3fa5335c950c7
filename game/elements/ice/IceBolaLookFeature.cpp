#include "game/elements/ice/IceBolaLookFeature.h"

#include "game/elements/ice/BolaIceLookProfile.h"

namespace Doduva::Bola {

float IceBolaLookFeature::FrostOpacity(const BolaIceLookProfile& look, float secondsSinceBound) {
  if (!look.frostMaterial || secondsSinceBound < 0) return 0;
  const float grow = std::max(look.frostGrowSeconds, 0.01f), left = grow + look.frostHoldSeconds - secondsSinceBound;
  const float share =
      secondsSinceBound <= grow ? secondsSinceBound / grow : 1 + left / std::max(look.frostFadeSeconds, 0.05f);
  return SmoothStep01(share) * Clamp01(look.frostOpacity);
}

float IceBolaLookFeature::FrostWidth(const BolaIceLookProfile& look, float secondsSinceBound) {
  const float rest = 1 - Clamp01(secondsSinceBound / std::max(look.frostGrowSeconds, 0.01f));
  return Lerp(look.frostStartWidth, look.frostWidth, 1 - rest * rest);
}

}  // namespace Doduva::Bola
