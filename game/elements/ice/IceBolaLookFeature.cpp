#include "game/elements/ice/IceBolaLookFeature.h"

#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ice/BolaIceLookProfile.h"
#include "game/levels/FeatureKeys.h"

namespace Doduva::Bola {

std::shared_ptr<BolaIceLookProfile> IceBolaLookFeature::Resolve(const BolaElementDefinition* element, const Level* level,
                                                                const LevelTable* table) {
  return element && FeatureKeys::IsOn(LevelFeatureKeys::IceBolaLook, level, table) ? element->iceLookV2 : nullptr;
}

float IceBolaLookFeature::ResolveRopeWidthScale(const BolaIceLookProfile* look) { return look ? std::max(look->ropeWidthScale, 0.1f) : 1; }

std::shared_ptr<Material> IceBolaLookFeature::ResolveWeightMaterial(const BolaIceLookProfile* look, bool bound) {
  if (!look) return nullptr;
  return bound && look->weightBoundMaterial ? look->weightBoundMaterial : look->weightMaterial;
}

SceneObject* IceBolaLookFeature::ResolveWeightFlightFxPrefab(SceneObject* usual, const BolaIceLookProfile* look) {
  return look && look->weightFlightFxPrefab ? look->weightFlightFxPrefab.get() : usual;
}

float IceBolaLookFeature::ResolveWeightFlightFxScale(float usual, const BolaIceLookProfile* look) {
  return look && look->weightFlightFxScale > 0 ? look->weightFlightFxScale : usual;
}

float IceBolaLookFeature::FrostOpacity(const BolaIceLookProfile* look, float secondsSinceBound) {
  if (!look || !look->frostMaterial || secondsSinceBound < 0) return 0;
  const float grow = std::max(look->frostGrowSeconds, 0.01f), left = grow + look->frostHoldSeconds - secondsSinceBound;
  const float share = secondsSinceBound <= grow ? secondsSinceBound / grow : 1 + left / std::max(look->frostFadeSeconds, 0.05f);
  return SmoothStep01(share) * Clamp01(look->frostOpacity);
}

float IceBolaLookFeature::FrostWidth(const BolaIceLookProfile* look, float secondsSinceBound) {
  if (!look) return 0;
  const float rest = 1 - Clamp01(secondsSinceBound / std::max(look->frostGrowSeconds, 0.01f));
  return Lerp(look->frostStartWidth, look->frostWidth, 1 - rest * rest);
}

}  // namespace Doduva::Bola
