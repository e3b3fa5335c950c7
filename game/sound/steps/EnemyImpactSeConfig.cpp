/*
 * Loads the impact settings, or makes a new object with the header's defaults where the asset
 * cannot be loaded, so callers need no null check.
 */
#include "game/sound/steps/EnemyImpactSeConfig.h"

#include "engine/sound/Sound.h"

namespace Doduva {

ASSET(EnemyImpactSeConfig);

std::shared_ptr<EnemyImpactSeConfig> EnemyImpactSeConfig::Load() {
  auto packaged = Assets::Load<EnemyImpactSeConfig>("EnemyImpactSeConfig");
  return packaged ? packaged : std::make_shared<EnemyImpactSeConfig>();
}

}  // namespace Doduva
