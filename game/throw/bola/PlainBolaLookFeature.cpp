#include "game/throw/bola/PlainBolaLookFeature.h"

#include "engine/core/Log.h"
#include "engine/core/PerRun.h"
#include "game/elements/BolaLookProfile.h"

namespace Doduva::Bola {

namespace {
PerRun<bool> missingTold;
}

std::shared_ptr<BolaPlainLookProfile> PlainBolaLookFeature::Resolve(const Level* level, const LevelTable* table) {
  return ResolveOn(level, table) ? LoadProfile() : nullptr;
}

std::shared_ptr<BolaPlainLookProfile> PlainBolaLookFeature::LoadProfile() {
  auto profile = Assets::Load<BolaPlainLookProfile>(ProfilePath);
  if (!profile && !*missingTold) {
    Log::Warning(
        fmt::format("[PlainBolaLook] プロファイルが見つからない: assets/{}.json（従来の見た目で続行）", ProfilePath));
    *missingTold = true;
  }
  return profile;
}

std::shared_ptr<Material> PlainBolaLookFeature::ResolveDragEndBallMaterial(const BolaLookProfile* look,
                                                                           std::shared_ptr<Material> launcherWeight) {
  if (!look) return nullptr;
  if (const auto& own = look->DragEndBallMaterialOrWeight()) return own;
  return dynamic_cast<const BolaPlainLookProfile*>(look) ? launcherWeight : nullptr;
}

}  // namespace Doduva::Bola
