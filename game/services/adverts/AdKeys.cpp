/*
 * Loads the app's identifiers; when that yields nothing, logs an error and returns empty ones
 * instead of null.
 */
#include "game/services/adverts/AdKeys.h"

#include "engine/core/Log.h"

namespace Pelko {

ASSET(AdKeys);

std::shared_ptr<const AdKeys> AdKeys::Instantiate() {
  if (const auto keys = Assets::Load<AdKeys>("Pelko/AdKeys")) return keys;
  Log::Error("AdKeys の派生クラスが見当たりません。");
  return std::make_shared<AdKeys>();
}

}  // namespace Pelko
