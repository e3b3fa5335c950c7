/*
 * The item is looked up again in each update, so the price and state follow the store whenever its
 * offers change.
 */
#include "game/services/controls/PurchaseButton.h"

#include "game/services/controls/Store.h"

namespace Pelko::HyperCasual {

COMPONENT(PurchaseButton);  // waits for a shop that takes money

void PurchaseButton::ManualStart(std::function<void(int index)> onFire, Store* store, std::string id, int index,
                                 SoundManager* soundManager) {
  Begin(std::move(onFire), index, soundManager);
  store_ = store;
  id_ = std::move(id);
}

void PurchaseButton::ManualUpdate(float deltaTime) {
  // A missing store and an unknown id both end as null, which empties the price.
  const Store::Item* item = store_ ? store_->GetItem(id_) : nullptr;
  if (priceText) priceText->SetText(item ? item->priceString : "");
  ShowState(!item, deltaTime);
}

}  // namespace Pelko::HyperCasual
