// Where a player stands in the schedule of offers: the next element, and the level after which it comes.
#pragma once

#include <optional>
#include <vector>

#include "game/Names.h"
#include "game/ui/range/BolaOfferSchedule.h"

namespace Doduva::Bola {

class BolaOfferMath {
 public:
  using Entries = std::vector<BolaOfferSchedule::Entry>;
  using Kinds = std::vector<int>;
  static constexpr int NoMoreOffers = -1;

  struct Place {
    int cursor = 0;          // of the schedule
    int nextOfferLevel = 0;  // level index; 0: not yet known
    friend bool operator==(const Place&, const Place&) = default;
  };

  static bool IsAcquired(const Kinds& unlockedKinds, BolaElementKind kind);
  // The first one that the player hasn't got, from the cursor on and once round; none: all are there.
  static std::optional<int> ResolveOfferIndex(int cursor, const Kinds& unlockedKinds, const Entries& entries);
  static bool ShouldOffer(int levelIndex, int nextOfferLevel, bool hasCandidate) {
    return nextOfferLevel > 0 && hasCandidate && levelIndex >= nextOfferLevel;
  }
  static Place Advance(int shownIndex, int levelIndex, const Kinds& unlockedKinds, const Entries& entries);
  // Puts right a new record, and one whose next element was acquired in another way.
  static Place Reconcile(int levelIndex, const Kinds& unlockedKinds, const Entries& entries, Place place);
};

}  // namespace Doduva::Bola
