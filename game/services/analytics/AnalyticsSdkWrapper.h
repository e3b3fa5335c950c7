// Puts the queue's events into the words of the analytics platform.
#pragma once

#include <memory>
#include <optional>

#include "game/services/analytics/Analytics.h"
#include "game/services/phone/IAnalyticsSdk.h"

namespace Pelko::HyperCasual {

class AnalyticsSdkWrapper {
 public:
  explicit AnalyticsSdkWrapper(bool isDummy);  // a dummy never gets ready

  bool Initializing() const { return state_->initializing; }
  bool Ready() const { return state_->ready; }

  // Only while it is ready.
  void SendEvent(const Analytics::Event& event);
  void SendUserProperty(const Analytics::UserProperty& userProperty);
  std::optional<IAnalyticsSdk::Parameter> CreateSdkParameter(const Analytics::Param& param) const;

 private:
  struct State {  // outlives the wrapper for as long as the platform may answer
    bool initializing = false;
    bool ready = false;
  };
  static void OnDependenciesChecked(State& state, IAnalyticsSdk::Status status);
  void SetUserProperty(const std::string& key, const std::string& value);

  std::shared_ptr<State> state_ = std::make_shared<State>();
  std::shared_ptr<IAnalyticsSdk> sdk_;
};

}  // namespace Pelko::HyperCasual
