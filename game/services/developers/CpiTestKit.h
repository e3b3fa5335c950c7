// Reports installs and progress of a test build straight to the maker's gateway, for builds without an analytics
// platform. Where the gateway is and its key lie in Pelko/Gateway.json, which isn't part of the source: without
// it nothing is sent.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/core/Component.h"
#include "game/services/Names.h"

namespace Pelko::HyperCasual {

class InstallReferrerWrapper;

class CpiTestKit : public Component {
 public:
  std::string appNamePostfix;          // tells test builds apart; what it is at the first start stays
  float engagementEventInterval = 30;  // s
  FIELDS(appNamePostfix, engagementEventInterval)

  struct SaveData {
    std::string appNamePostfix;
    std::string userId;
    bool sentInstallReferrer = false;
    FIELDS(appNamePostfix, userId, sentInstallReferrer)
  };
  struct EventBody {
    std::string userId, applicationName, eventName;
    std::string parameters;  // JSON, or empty
    FIELDS(userId, applicationName, eventName, parameters)
  };

  void OnLevelStart();
  void OnLevelEnd(bool justLooped);  // that level was the last of its table
  void SendEvent(const std::string& key);
  void Save();
  static bool IsAnalyticsSdkAvailable();

  void OnStart() override { EnsureStarted(); }
  void OnFrame() override;

 private:
  struct Gateway {        // never logged
    std::string address;  // https://host, without a path
    std::string apiKey;
    FIELDS(address, apiKey)
  };

  void EnsureStarted();
  void LoadGateway();
  bool LoadSaveData();
  bool HasReceiver() const { return !mustUseAnalyticsSdk_ && !gateway_.address.empty(); }
  void SendEventToServer(const std::string& eventName, const std::string& parameterJson = {},
                         std::function<void()> onTaken = {});
  void PollInstallReferrer();

  bool started_ = false;
  bool mustUseAnalyticsSdk_ = false;
  float time_ = 0;  // s towards the next engagement event
  Gateway gateway_;
  SaveData saveData_;
  std::shared_ptr<InstallReferrerWrapper> installReferrerReader_;
};

}  // namespace Pelko::HyperCasual
