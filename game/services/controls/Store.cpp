/*
 * Starting ends in Error, so Busy() stays true, and nothing here fills items_, so GetItem returns
 * null for any id.
 */
#include "game/services/controls/Store.h"

#include "engine/core/Log.h"

namespace Pelko::HyperCasual {

COMPONENT(Store);

void Store::ManualStart(const std::vector<Item>&, std::function<void(const Result&)>, bool consumeAllForDebug) {
  Log::Info("Store.ManualStart consumeDebug=" + ToText(consumeAllForDebug));
  state_ = State::Error;
}

// Ends without waiting, leaving the failure for the caller to read.
Routine Store::CoBuy(std::string) {
  lastPurchaseSucceeded_ = false;
  co_return;
}

const Store::Item* Store::GetItem(const std::string& id) const {
  const auto found = items_.find(id);
  return found == items_.end() ? nullptr : &found->second;
}

}  // namespace Pelko::HyperCasual
