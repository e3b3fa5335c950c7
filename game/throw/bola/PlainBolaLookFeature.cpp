/*
 * Loads the look profile where the feature is on, and makes of a profile that can't be found a
 * null and a single warning.
 */
#include "game/throw/bola/PlainBolaLookFeature.h"

#include "engine/core/Log.h"
#include "engine/core/PerRun.h"
#include "game/elements/look/BolaLookProfile.h"

namespace Doduva::Bola {

namespace {
PerRun<bool> missingTold;
}

std::shared_ptr<BolaPlainLookProfile> PlainBolaLookFeature::Resolve(const Level* level, const LevelTable* table) {
  return ResolveOn(level, table) ? LoadProfile() : nullptr;
}

std::shared_ptr<BolaPlainLookProfile> PlainBolaLookFeature::LoadProfile() {
  auto profile = Assets::Load<BolaPlainLookProfile>(ProfilePath);
  // Loading is tried anew at each call; only the warning is held back.
  if (!profile && !*missingTold) {
    Log::Warning(
        fmt::format("[PlainBolaLook] プロファイルが見つからない: assets/{}.json（従来の見た目で続行）", ProfilePath));
    *missingTold = true;
  }
  return profile;
}

}  // namespace Doduva::Bola
