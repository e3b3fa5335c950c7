// The app's identifiers at its advert and attribution platforms: assets/Pelko/AdKeys.json. What has no identifier
// isn't used. They are never logged.
#pragma once

#include <memory>
#include <string>

#include "engine/core/Assets.h"
#include "game/services/Names.h"

namespace Pelko {

class AdKeys : public Asset {
 public:
  std::string attributionAppToken, attributionPurchaseEventToken;
  std::string interstitialAdUnitId, rewardedAdUnitId, bannerAdUnitId;
  FIELDS(attributionAppToken, attributionPurchaseEventToken, interstitialAdUnitId, rewardedAdUnitId, bannerAdUnitId)

  static std::shared_ptr<const AdKeys> Instantiate();  // without any identifier when the app has none
};

}  // namespace Pelko
