// Asks the store, once, from where the app was installed, and adds what device it is.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/core/Fields.h"
#include "game/services/Names.h"
#include "game/services/phone/IInstallReferrerSdk.h"

namespace Pelko::HyperCasual {

class InstallReferrerWrapper {
 public:
  struct Result {
    std::string error;  // not sent; empty when all went well

    std::string installReferrer, referrerClickTimestampSeconds, installBeginTimestampSeconds;  // s since 1970
    std::string gaid;  // the advertising id; never logged
    std::string packageName, appVersion, osVersion, deviceModel, locale, carrier;
    int screenWidth = 0, screenHeight = 0;  // pixels
    float screenDensity = 0;
    int cpuCores = 0;
    int externalStorageTotalGb = 0, externalStorageFreeGb = 0;
    std::string timezone;
    FIELDS(installReferrer, referrerClickTimestampSeconds, installBeginTimestampSeconds, gaid, packageName, appVersion,
           osVersion, deviceModel, locale, carrier, screenWidth, screenHeight, screenDensity, cpuCores,
           externalStorageTotalGb, externalStorageFreeGb, timezone)
  };

  explicit InstallReferrerWrapper(std::shared_ptr<IInstallReferrerSdk> client);
  std::optional<Result> TryGetResult();  // once; nothing while it is still being read

 private:
  Result ReadResult();
  void SetAdditionalInfo(Result& result);
  std::shared_ptr<IInstallReferrerSdk> client_;  // null once it is over
  std::shared_ptr<IInstallReferrerSdk::Listener> listener_;
};

}  // namespace Pelko::HyperCasual
