/*
 * Settles a progress record against the mirror's marks and against a second copy of itself,
 * without touching files or preferences. CheckMonotonic only names what it finds, the methods that
 * return a number give the corrected value, and KeepTheBetter changes its first argument in place.
 */
#include "game/flow/save/PlayDataReconcile.h"

#include <algorithm>
#include <cstdint>

#include "game/elements/ammo/BolaAmmoMath.h"
#include "game/flow/save/PlayData.h"

namespace Doduva {

using Bola::BolaAmmoMath;

// With a mark of 100 and a limit of 500, 99 is a rollback, 600 is normal and 601 is a jump. A
// limit of 0 turns off the jump check but not the rollback check.
PlayDataMonotonicVerdict PlayDataReconcile::CheckMonotonic(int fileValue, int mirrorHighWater, int maxDelta) {
  if (fileValue < mirrorHighWater) return PlayDataMonotonicVerdict::Rollback;
  // Widened first, since the difference of two ints may not fit into an int.
  const bool jumped = maxDelta > 0 && std::int64_t{fileValue} - mirrorHighWater > maxDelta;
  return jumped ? PlayDataMonotonicVerdict::Jump : PlayDataMonotonicVerdict::Normal;
}

int PlayDataReconcile::ResolveTotalBindCount(int fileValue, int mirrorHighWater, int maxDelta) {
  const int total = std::max(fileValue, 0);
  if (mirrorHighWater < 0 || maxDelta < 1) return total;
  // With a mark of 100 and a limit of 500, 900 is cut to 600 and 40 stays 40. The sum is made in
  // 64 bits; the smaller of both is at most total, so it fits into an int again.
  return static_cast<int>(std::min<std::int64_t>(total, std::int64_t{mirrorHighWater} + maxDelta));
}

int PlayDataReconcile::ResolveHighWater(int fileValue, int mirrorHighWater) {
  return std::max({fileValue, mirrorHighWater, 0});
}

// Spending 80 of 50 becomes 50, so what is left doesn't fall below zero. A negative total counts
// as 0 and brings the result to 0 as well.
int PlayDataReconcile::ClampSpentToTotal(int spent, int total) {
  return std::min(std::max(spent, 0), std::max(total, 0));
}

// Fields not named here, such as equipArmedElementKind and saveSeq, keep the value in data. When a
// signed field changes, data.sig no longer fits, and the record has to be signed again.
void PlayDataReconcile::KeepTheBetter(PlayData& data, const PlayData& twin) {
  for (int PlayData::*grows : {&PlayData::levelIndex, &PlayData::bolaThrowCount, &PlayData::totalBindCount,
                               &PlayData::bolaAmmoRewardCount, &PlayData::telemetryPlaySeq})
    data.*grows = std::max(data.*grows, twin.*grows);
  // Less spent is more left, and an offer that comes too early does no harm.
  for (int PlayData::*lower : {&PlayData::spentBindCount, &PlayData::nextRareTintThrow, &PlayData::bolaOfferNextLevel,
                               &PlayData::bolaOfferCursor})
    data.*lower = std::min(data.*lower, twin.*lower);
  data.bolaAmmoUnlimited |= twin.bolaAmmoUnlimited;
  BolaAmmoMath::MergeKindMask(data.unlockedElementKinds, BolaAmmoMath::ToKindMask(twin.unlockedElementKinds));
  BolaAmmoMath::MergeKindMask(data.unlimitedElementKinds, BolaAmmoMath::ToKindMask(twin.unlimitedElementKinds));
  // Merged kind by kind: 1:3 here and 1:5, 2:2 in the twin give 1:5, 2:2. Kinds that only data has
  // stay as they are.
  for (const BolaAmmoEntry& entry : twin.bolaAmmo) {
    const auto same = std::find_if(data.bolaAmmo.begin(), data.bolaAmmo.end(),
                                   [&](const auto& one) { return one.kind == entry.kind; });
    if (same == data.bolaAmmo.end())
      data.bolaAmmo.push_back(entry);
    else
      same->count = std::max(same->count, entry.count);
  }
}

}  // namespace Doduva
