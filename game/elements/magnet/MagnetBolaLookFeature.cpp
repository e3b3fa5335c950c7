/*
 * Loads the profile for a magnetic bola's look, giving null wherever the ordinary look is to go
 * on.
 */
#include "game/elements/magnet/MagnetBolaLookFeature.h"

#include "engine/core/Log.h"
#include "engine/core/PerRun.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/magnet/BolaMagnetLookProfile.h"
#include "game/levels/FeatureKeys.h"

namespace Doduva::Bola {

namespace {
PerRun<bool> missingTold;
}

std::shared_ptr<BolaMagnetLookProfile> MagnetBolaLookFeature::ResolveProfile(const Component& owner, const BolaElementDefinition* element) {
  if (!element || element->kind != BolaElementKind::Magnet || !FeatureKeys::IsOnFor(LevelFeatureKeys::MagnetBolaLook, &owner)) return nullptr;
  auto profile = Assets::Load<BolaMagnetLookProfile>(ProfilePath);
  // The flag is exchanged only when a load has failed, so the first failure is logged and later
  // ones in the same run stay silent.
  if (!profile && !std::exchange(*missingTold, true))
    Log::Warning(fmt::format("[MagnetBolaLook] プロファイルが見つからない: Resources/{}（従来の見た目で続行）", ProfilePath));
  return profile;
}

}  // namespace Doduva::Bola
