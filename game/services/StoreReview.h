// Asks the store to let the player rate the game. Nobody learns whether that happened.
#pragma once

#include <functional>

#include "engine/core/Component.h"
#include "game/services/Names.h"

namespace Pelko {

class StoreReview {
 public:
  static void RequestReview(Component& host, std::function<void()> onComplete);
  static Routine CoRequestReview(std::function<void()> onComplete = {});

 private:
  static Routine CoRequestReviewImpl();
};

}  // namespace Pelko
