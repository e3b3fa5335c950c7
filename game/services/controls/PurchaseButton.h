// An offer of the store, with its price.
#pragma once

#include "game/services/controls/OfferButton.h"

namespace Pelko::HyperCasual {

class Store;

class PurchaseButton : public OfferButton {
 public:
  Ref<Text> priceText;
  FIELDS_AFTER(OfferButton, priceText)

  void ManualStart(std::function<void(int index)> onFire, Store* store, std::string id, int index,
                   SoundManager* soundManager);
  void ManualUpdate(float deltaTime);
  const std::string& Id() const { return id_; }  // of the store's item
  int Index() const { return number_; }

 private:
  Ref<Store> store_;
  std::string id_;
};

}  // namespace Pelko::HyperCasual
