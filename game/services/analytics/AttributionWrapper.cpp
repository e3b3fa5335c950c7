/*
 * Connects the game to the attribution platform. ManualStart loads the keys, listens for answers
 * and asks for the first one; answers arrive later in OnAttributionChanged, which keeps the latest
 * usable one. The loaded keys double as the sign that the platform has been started, and requests
 * and purchases made before that are ignored.
 */
#include "game/services/analytics/AttributionWrapper.h"

#include "engine/core/Log.h"
#include "game/services/adverts/AdKeys.h"
#include "game/services/phone/PhoneSdks.h"

namespace Pelko::HyperCasual {

COMPONENT(AttributionWrapper);

std::string AttributionWrapper::AttributionInfo::ToText() const {
  // A missing cost is written as 0, so the log doesn't tell it from a cost that really is zero.
  return fmt::format(
      "[AttributeionInfo]\n\tAdId: {}\n\tNetwork: {}\n\tAdGroup: {}\n\tCampaign: {}\n\tCreative: {}\n\tClickLabel: {}\n"
      "\tTrackerName: {}\n\tTrackerToken: {}\n\tCostType: {}\n\tCostAmount: {}\n\tCostCurrency: "
      "{}\n\tFbInstallReferrer: {}\n",
      adId, network, adGroup, campaign, creative, clickLabel, trackerName, trackerToken, costType,
      costAmount.value_or(0), costCurrency, fbInstallReferrer);
}

void AttributionWrapper::ManualStart() {
  IAttributionSdk& sdk = *PhoneSdks::Current().attribution;
  // The order matters: the keys supply the app token and let CheckNewAttStatus through, and the
  // listener is added before Initialize so that an early answer isn't missed.
  adKeys_ = AdKeys::Instantiate();
  sdk.AttributionChanged.Add(this, &AttributionWrapper::OnAttributionChanged);
  sdk.Initialize({.appToken = adKeys_->attributionAppToken});
  CheckNewAttStatus();
}

void AttributionWrapper::CheckNewAttStatus() {
  if (!adKeys_) return;  // the platform hasn't started; it is asked when it has
  PhoneSdks::Current().attribution->RequestAttribution();
  Log::Info("AttributionWrapper: attribution requested");
}

void AttributionWrapper::OnAttributionChanged(const IAttributionSdk::Record* record) {
  // An answer with neither campaign nor network says nothing of the origin and must not replace
  // one kept earlier. Either of the two is enough.
  if (!record || (record->campaign.empty() && record->network.empty())) return;
  attribution_ = AttributionInfo{.network = record->network,
                                 .adGroup = record->adGroup,
                                 .campaign = record->campaign,
                                 .creative = record->creative,
                                 .clickLabel = record->clickLabel,
                                 .trackerName = record->trackerName,
                                 .trackerToken = record->trackerToken,
                                 .costType = record->costType,
                                 .costAmount = record->costAmount,
                                 .costCurrency = record->costCurrency,
                                 .fbInstallReferrer = record->fbInstallReferrer};
  Log::Info(attribution_->ToText());
}

void AttributionWrapper::SendPurchaseEvent(double price, const std::string& currencyCode,
                                           const std::string& transactionId) {
  if (!adKeys_) return;
  // The transaction id goes along as deduplicationId, so a purchase reported twice carries the
  // same id both times.
  SendEvent({.token = adKeys_->attributionPurchaseEventToken,
             .revenue = price,
             .currency = currencyCode,
             .deduplicationId = transactionId});
}

void AttributionWrapper::SendAdRevenueEvent(double revenue, const std::string& networkName, const std::string& adUnitId,
                                            const std::string& placement) {
  IAttributionSdk& sdk = *PhoneSdks::Current().attribution;
  // The currency is fixed, so callers must pass revenue in US dollars, whereas a purchase brings
  // its own currency. No event token is needed, hence no check of the keys.
  sdk.TrackAdRevenue({sdk.MediationSource(), revenue, "USD", networkName, adUnitId, placement});
}

void AttributionWrapper::SendEvent(const std::string& token) {
  SendEvent(IAttributionSdk::TrackedEvent{.token = token});
}

void AttributionWrapper::SendEvent(const IAttributionSdk::TrackedEvent& event) {
  // Purchases pass through here as well, so an empty purchase token in the keys turns their
  // reporting off.
  if (!event.token.empty()) PhoneSdks::Current().attribution->TrackEvent(event);
}

}  // namespace Pelko::HyperCasual
