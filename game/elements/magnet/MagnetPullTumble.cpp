/*
 * Finds the settings by which pulled things turn, for the level that the owner is in.
 */
#include "game/elements/magnet/MagnetPullTumble.h"

#include "engine/core/Log.h"
#include "engine/core/PerRun.h"

namespace Doduva::Bola {

ASSET(MagnetPullTumbleProfile);

namespace {
PerRun<bool> missingTold;
}

std::shared_ptr<const MagnetPullTumbleProfile> MagnetPullTumbleFeature::ResolveProfile(const Component& owner) {
  if (!ResolveOn(&owner)) return nullptr;
  auto profile = Assets::Load<MagnetPullTumbleProfile>(AssetPath);
  // The exchange sets the mark at the first failure, so later ones are silent, though loading is
  // tried each time.
  if (!profile && !std::exchange(*missingTold, true))
    Log::Warning(
        fmt::format("[MagnetPullTumble] プロファイルが見つからない: assets/{}.json（従来の吸引で続行）", AssetPath));
  return profile;
}

}  // namespace Doduva::Bola
