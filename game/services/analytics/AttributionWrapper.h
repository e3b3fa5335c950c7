// Keeps which advert brought the player here, and tells the attribution platform what adverts and purchases earned.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/core/Component.h"
#include "game/services/Names.h"
#include "game/services/phone/IAttributionSdk.h"

namespace Pelko {
class AdKeys;
}

namespace Pelko::HyperCasual {

class AttributionWrapper : public Component {
 public:
  struct AttributionInfo {
    std::string adId;  // the platform has none: always empty
    std::string network, adGroup, campaign, creative, clickLabel, trackerName, trackerToken, costType;
    std::optional<double> costAmount;
    std::string costCurrency, fbInstallReferrer;
    std::string ToText() const;
  };

  void ManualStart();
  void CheckNewAttStatus();  // asks again; the answer comes later
  const std::optional<AttributionInfo>& Attribution() const { return attribution_; }

  void SendPurchaseEvent(double price, const std::string& currencyCode, const std::string& transactionId);
  void SendAdRevenueEvent(double revenue, const std::string& networkName, const std::string& adUnitId,
                          const std::string& placement);
  void SendEvent(const std::string& token);  // events without a token aren't sent
  void SendEvent(const IAttributionSdk::TrackedEvent& event);

 private:
  void OnAttributionChanged(const IAttributionSdk::Record* record);
  std::shared_ptr<const AdKeys> adKeys_;
  std::optional<AttributionInfo> attribution_;
};

}  // namespace Pelko::HyperCasual
