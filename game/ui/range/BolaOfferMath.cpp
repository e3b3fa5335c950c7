/*
 * Keeps a place in the schedule in step with what the player owns, without touching the record
 * itself. Reconcile comes before the question whether to offer, Advance after an entry was shown
 * or passed over.
 */
#include "game/ui/range/BolaOfferMath.h"

#include <algorithm>

#include "game/elements/ammo/BolaAmmoMath.h"

namespace Doduva::Bola {

namespace {
BolaOfferMath::Place PlaceAt(std::optional<int> index, int levelIndex, const BolaOfferMath::Entries& entries) {
  if (!index) return {0, BolaOfferMath::NoMoreOffers};
  // Waits one level at least: from level 12 an interval of 10 gives 22, and 0 gives 13.
  return {*index, levelIndex + std::max(entries[static_cast<std::size_t>(*index)].intervalLevels, 1)};
}
}  // namespace

bool BolaOfferMath::IsAcquired(const Kinds& unlockedKinds, BolaElementKind kind) {
  return BolaAmmoMath::ContainsKind(unlockedKinds, kind);
}

std::optional<int> BolaOfferMath::ResolveOfferIndex(int cursor, const Kinds& unlockedKinds, const Entries& entries) {
  const int count = static_cast<int>(entries.size());
  for (int i = 0; i < count; ++i) {
    // Wraps round: with 3 entries, cursor 5 and i = 2, it is (2 + 2) % 3 = 1. A negative cursor
    // counts as 0.
    const int index = (std::max(cursor, 0) % count + i) % count;
    const BolaElementKind kind = entries[static_cast<std::size_t>(index)].kind;
    if (kind != BolaElementKind::None && !IsAcquired(unlockedKinds, kind)) return index;
  }
  return std::nullopt;
}

BolaOfferMath::Place BolaOfferMath::Advance(int shownIndex, int levelIndex, const Kinds& unlockedKinds,
                                            const Entries& entries) {
  return PlaceAt(ResolveOfferIndex(shownIndex + 1, unlockedKinds, entries), levelIndex, entries);
}

BolaOfferMath::Place BolaOfferMath::Reconcile(int levelIndex, const Kinds& unlockedKinds, const Entries& entries,
                                              Place place) {
  const auto index = ResolveOfferIndex(place.cursor, unlockedKinds, entries);
  if (!index) return {place.cursor, NoMoreOffers};
  // If the cursor's entry is no longer open, or no level is set, the wait starts anew from this
  // level.
  return place.nextOfferLevel >= 1 && *index == place.cursor ? place : PlaceAt(index, levelIndex, entries);
}

}  // namespace Doduva::Bola
