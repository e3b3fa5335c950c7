// What the phone gives to the maker's services. Unless the program puts real ones in their place, as a run begins,
// each of them answers at once that it isn't there.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Engine::Http {
struct Result;
}

namespace Pelko::HyperCasual {

class IAdvertSdk;
class IAnalyticsSdk;
class IAttributionSdk;
class IInstallReferrerSdk;
class IReviewSdk;
class IVibrationSdk;

struct PhoneSdks {
  std::shared_ptr<IAdvertSdk> adverts;
  std::shared_ptr<IAnalyticsSdk> analytics;
  std::shared_ptr<IAttributionSdk> attribution;
  std::shared_ptr<IReviewSdk> review;
  std::shared_ptr<IVibrationSdk> vibration;
  std::shared_ptr<IInstallReferrerSdk> installReferrer;  // null unless the program brings one: nothing is read then
  std::function<bool()> hasConnection;
  std::function<void(std::string url, std::string body, std::vector<std::pair<std::string, std::string>> headers,
                     std::function<void(const Engine::Http::Result&)> done)>
      post;

  PhoneSdks();
  static PhoneSdks& Current();  // of this run

  // For developers: without an analytics platform, every event is written to the log.
  static void LogEvents(bool on);
};

}  // namespace Pelko::HyperCasual
