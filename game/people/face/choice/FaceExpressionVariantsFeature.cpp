/*
 * Fetches the settings for face variants and decides which identity a person gets. Settings come
 * through a link asset at a fixed path, and a failed load is remembered, so later calls return
 * null at once without loading or warning again. ResolveIdentity needs settings that were loaded,
 * as it takes them by reference.
 */
#include "game/people/face/choice/FaceExpressionVariantsFeature.h"

#include "engine/core/Log.h"
#include "engine/core/PerRun.h"
#include "game/people/face/FaceExpressionLibrary.h"
#include "game/people/face/FaceExpressionSettings.h"
#include "game/people/face/choice/FaceIdentityAssignment.h"
#include "game/people/face/choice/FaceIdentityPool.h"
#include "game/people/face/choice/FaceIdentityProfile.h"
#include "game/people/face/choice/FaceSelectionPolicy.h"

namespace Doduva {

ASSET(FaceExpressionSettings);
ASSET(FaceExpressionRuntimeLink);

std::shared_ptr<FaceExpressionSettings> FaceExpressionVariantsFeature::LoadSettings() {
  static PerRun<bool> isMissing;
  if (*isMissing) return nullptr;
  const auto link = Assets::Load<FaceExpressionRuntimeLink>(RuntimeLinkResourcePath);
  // A link that has no settings counts as missing, just like no link at all.
  if (link && link->settings) return link->settings;
  *isMissing = true;
  Log::Warning(fmt::format("[FaceExpressionVariants] 実行時設定が見つからない: Resources/{}（旧経路で続行）",
                           RuntimeLinkResourcePath));
  return nullptr;
}

std::shared_ptr<FaceIdentityProfile> FaceExpressionVariantsFeature::ResolveIdentity(
    const Component& person, const FaceExpressionSettings& settings, std::uint32_t seed) {
  const auto* assigned = person.Owner().InParents<FaceIdentityAssignment>(Search::IncludeInactive);
  // An assignment whose identity is unset doesn't end the search: the pool or the default then
  // decides. The seed matters only for the pool.
  if (assigned && assigned->identity) return assigned->identity;
  return settings.identityPool ? settings.identityPool->Resolve(seed, settings.defaultIdentity)
                               : settings.defaultIdentity;
}

}  // namespace Doduva
