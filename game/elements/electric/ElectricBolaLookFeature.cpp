/*
 * Hands out the element's newer electric look if the feature is on for this level and table;
 * without an element, or with the feature off, the result is null.
 */
#include "game/elements/electric/ElectricBolaLookFeature.h"

#include "game/elements/electric/BolaElectricLookProfile.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/levels/FeatureKeys.h"

namespace Doduva::Bola {

std::shared_ptr<BolaElectricLookProfile> ElectricBolaLookFeature::Resolve(const BolaElementDefinition* element, const Level* level,
                                                                          const LevelTable* table) {
  return element && FeatureKeys::IsOn(LevelFeatureKeys::ElectricBolaLook, level, table) ? element->electricLookV2 : nullptr;
}

}  // namespace Doduva::Bola
