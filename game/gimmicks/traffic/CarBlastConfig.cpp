/*
 * Loads the packaged settings for car blasts, or makes a set of defaults, so that Load never
 * returns null.
 */
#include "game/gimmicks/traffic/CarBlastConfig.h"

#include "engine/sound/Sound.h"

namespace Doduva {

ASSET(CarBlastConfig);

std::shared_ptr<CarBlastConfig> CarBlastConfig::Load() {
  auto packaged = Assets::Load<CarBlastConfig>("CarBlastConfig");
  return packaged ? packaged : std::make_shared<CarBlastConfig>();
}

}  // namespace Doduva
