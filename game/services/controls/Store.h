// The platform's store. There is none here, so it never has anything to sell; a phone's build derives its own.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "game/services/Names.h"

namespace Pelko::HyperCasual {

class Store : public Component {
 public:
  enum class State : int { NotInitialized = 0, Initializing = 1, Error = 2, Busy = 3, Ready = 4 };
  struct Item {
    std::string id;
    bool consumable = false;
    std::string title, priceString;  // as the player reads them
    double localizedPrice = 0;
    std::string currencyCode, transactionId;
  };
  struct Result {
    Item item;
    bool succeeded = false, newlyPurchased = false;
  };

  virtual void ManualStart(const std::vector<Item>& items, std::function<void(const Result&)> onPurchaseComplete,
                           bool consumeAllForDebug);
  virtual Routine CoBuy(std::string id);             // then LastPurchaseSucceeded tells
  const Item* GetItem(const std::string& id) const;  // null when it isn't sold
  bool ItemsReady() const { return !items_.empty(); }
  bool Busy() const { return state_ != State::Ready; }
  bool LastPurchaseSucceeded() const { return lastPurchaseSucceeded_; }

 protected:
  State state_ = State::NotInitialized;
  std::map<std::string, Item> items_;
  bool lastPurchaseSucceeded_ = false;
};

}  // namespace Pelko::HyperCasual
