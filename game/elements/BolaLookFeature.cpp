/*
 * Asks the look features of the single kinds whether an element has a look that is switched on.
 * GiveTo hands a bola the answers for electric, fire, water and ice side by side, while Resolve
 * stops at the first one found and also asks for wind. GiveTo takes the level table from Main;
 * Resolve relies on the one its caller passes.
 */
#include "game/elements/BolaLookFeature.h"

#include "game/throw/bola/BolaView.h"
#include "game/elements/electric/BolaElectricLookProfile.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/fire/BolaFireLookProfile.h"
#include "game/elements/ice/BolaIceLookProfile.h"
#include "game/elements/water/BolaWaterLookProfile.h"
#include "game/elements/wind/BolaWindLookProfile.h"
#include "game/elements/electric/ElectricBolaLookFeature.h"
#include "game/elements/fire/FireBolaLookFeature.h"
#include "game/elements/ice/IceBolaLookFeature.h"
#include "game/elements/water/WaterBolaLookFeature.h"
#include "game/elements/wind/WindBolaLookFeature.h"
#include "game/levels/FeatureKeys.h"
#include "game/flow/Main.h"

namespace Doduva::Bola {

void BolaLookFeature::GiveTo(BolaView& bola, const BolaElementDefinition& element, const Level* level) {
  const LevelTable* table = Main::CurrentLevelTable();
  // Each setter is called even when its feature has no look to give, so null reaches the bola too.
  bola.SetElectricLook(ElectricBolaLookFeature::Resolve(&element, level, table));
  bola.SetFireLook(FireBolaLookFeature::Resolve(&element, level, table));
  bola.SetWaterLook(WaterBolaLookFeature::Resolve(&element, level, table));
  bola.SetIceLook(IceBolaLookFeature::Resolve(&element, level, table));
}

std::shared_ptr<BolaLookProfile> BolaLookFeature::Resolve(const BolaElementDefinition& element, const Level* level, const LevelTable* table) {
  // The order decides when several features would answer: electric goes before fire, water, ice
  // and wind.
  if (auto electric = ElectricBolaLookFeature::Resolve(&element, level, table)) return electric;
  if (auto fire = FireBolaLookFeature::Resolve(&element, level, table)) return fire;
  if (auto water = WaterBolaLookFeature::Resolve(&element, level, table)) return water;
  if (auto ice = IceBolaLookFeature::Resolve(&element, level, table)) return ice;
  // Wind gets its feature key already evaluated instead of level and table. Being last, its null
  // is the null of the whole search.
  return WindBolaLookFeature::Resolve(&element, FeatureKeys::IsOn(LevelFeatureKeys::WindWhirlVisual, level, table));
}

}  // namespace Doduva::Bola
