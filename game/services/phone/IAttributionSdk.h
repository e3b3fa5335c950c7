// The phone's attribution platform: which advert brought the player here.
#pragma once

#include <optional>
#include <string>

#include "engine/core/Event.h"
#include "game/services/Names.h"

namespace Pelko::HyperCasual {

class IAttributionSdk {
 public:
  struct Config {
    std::string appToken;
    bool production = true;
    bool allowSuppressedLog = true;
  };
  struct Record {
    std::string network, adGroup, campaign, creative, clickLabel, trackerName, trackerToken, costType;
    std::optional<double> costAmount;
    std::string costCurrency, fbInstallReferrer;
  };
  struct TrackedEvent {
    std::string token;
    double revenue = 0;
    std::string currency;         // empty: it brought no revenue
    std::string deduplicationId;  // the same one counts once
  };
  struct AdRevenue {
    std::string source;  // the mediation platform
    double revenue = 0;
    std::string currency, networkName, adUnitId, placement;
  };

  Event<const Record*> AttributionChanged;  // null: there is none; told on the main thread

  virtual ~IAttributionSdk() = default;
  virtual void Initialize(const Config& config) = 0;
  virtual void RequestAttribution() = 0;            // answered through the event
  virtual std::string MediationSource() const = 0;  // what it calls the mediation platform in use
  virtual void TrackEvent(const TrackedEvent& event) = 0;
  virtual void TrackAdRevenue(const AdRevenue& revenue) = 0;
};

}  // namespace Pelko::HyperCasual
