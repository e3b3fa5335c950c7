/*
 * Answers what a water look changes, with the element's own values as fallback. Resolve gives the
 * profile, or null where the feature is off; the other methods accept that null.
 */
#include "game/elements/water/WaterBolaLookFeature.h"

#include "game/elements/BolaElementDefinition.h"
#include "game/elements/water/BolaWaterLookProfile.h"
#include "game/levels/FeatureKeys.h"

namespace Doduva::Bola {

std::shared_ptr<BolaWaterLookProfile> WaterBolaLookFeature::Resolve(const BolaElementDefinition* element, const Level* level,
                                                                    const LevelTable* table) {
  return element && FeatureKeys::IsOn(LevelFeatureKeys::WaterBolaLook, level, table) ? element->waterLookV2 : nullptr;
}

// No look means the plain width, 1; a look with 0.05 gives 0.1.
float WaterBolaLookFeature::ResolveRopeWidthScale(const BolaWaterLookProfile* look) { return look ? std::max(look->ropeWidthScale, 0.1f) : 1; }

SceneObject* WaterBolaLookFeature::ResolveBindFxPrefab(const BolaElementDefinition* element, const BolaWaterLookProfile* look) {
  if (look && look->bindFxPrefab) return look->bindFxPrefab.get();
  return element ? element->bindFxPrefab.get() : nullptr;
}

float WaterBolaLookFeature::ResolveBindFxScale(const BolaElementDefinition* element, const BolaWaterLookProfile* look) {
  // Prefab and scale fall back separately: a look with a prefab but scale 0 is shown at the
  // element's scale.
  if (look && look->bindFxScale > 0) return look->bindFxScale;
  return element ? element->bindFxScale : 0;
}

}  // namespace Doduva::Bola
