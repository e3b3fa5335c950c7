#include "game/elements/BolaLookFeature.h"

#include "game/bola/BolaView.h"
#include "game/elements/BolaElectricLookProfile.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/BolaFireLookProfile.h"
#include "game/elements/BolaIceLookProfile.h"
#include "game/elements/BolaWaterLookProfile.h"
#include "game/elements/BolaWindLookProfile.h"
#include "game/elements/ElectricBolaLookFeature.h"
#include "game/elements/FireBolaLookFeature.h"
#include "game/elements/IceBolaLookFeature.h"
#include "game/elements/WaterBolaLookFeature.h"
#include "game/elements/WindBolaLookFeature.h"
#include "game/flow/FeatureKeys.h"
#include "game/flow/Main.h"

namespace Doduva::Bola {

void BolaLookFeature::GiveTo(BolaView& bola, const BolaElementDefinition& element, const Level* level) {
  const LevelTable* table = Main::CurrentLevelTable();
  bola.SetElectricLook(ElectricBolaLookFeature::Resolve(&element, level, table));
  bola.SetFireLook(FireBolaLookFeature::Resolve(&element, level, table));
  bola.SetWaterLook(WaterBolaLookFeature::Resolve(&element, level, table));
  bola.SetIceLook(IceBolaLookFeature::Resolve(&element, level, table));
}

std::shared_ptr<BolaLookProfile> BolaLookFeature::Resolve(const BolaElementDefinition& element, const Level* level, const LevelTable* table) {
  if (auto electric = ElectricBolaLookFeature::Resolve(&element, level, table)) return electric;
  if (auto fire = FireBolaLookFeature::Resolve(&element, level, table)) return fire;
  if (auto water = WaterBolaLookFeature::Resolve(&element, level, table)) return water;
  if (auto ice = IceBolaLookFeature::Resolve(&element, level, table)) return ice;
  return WindBolaLookFeature::Resolve(&element, FeatureKeys::IsOn(LevelFeatureKeys::WindWhirlVisual, level, table));
}

}  // namespace Doduva::Bola
