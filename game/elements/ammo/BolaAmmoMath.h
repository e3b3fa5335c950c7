// The rules of special bolas' ammunition: shots, prices, and lists of element kinds. It keeps nothing itself.
#pragma once

#include <algorithm>
#include <vector>

#include "game/Names.h"
#include "game/elements/BolaElementKind.h"
#include "game/elements/ammo/BolaAmmoEntry.h"

namespace Doduva::Bola {

class BolaAmmoMath {
 public:
  using Entries = std::vector<BolaAmmoEntry>;
  using Kinds = std::vector<int>;
  static constexpr BolaElementKind AlwaysUnlockedKind = BolaElementKind::Electric;

  // ---- Shots. A cap below 0 is one of 0; nothing is ever kept for no element.
  static int Sanitize(int count, int max);  // between none and the cap
  static int GetCount(const Entries& entries, BolaElementKind kind);
  static bool HasEntry(const Entries& entries, BolaElementKind kind);
  static void SetCount(Entries& entries, BolaElementKind kind, int count);
  static void Sanitize(Entries& entries, int max);  // one entry a kind, with the most that it had
  static void EnsureInitial(Entries& entries, BolaElementKind kind, int initial,
                            int max);                                              // for a kind without an entry
  static int Grant(Entries& entries, BolaElementKind kind, int amount, int max);   // what there is then
  static bool TryConsume(Entries& entries, BolaElementKind kind, bool unlimited);  // false: none left
  static int ResolveRewardGrant(int baseGrant, int rewardCount);  // every refill is one larger than the last

  // ---- The currency
  static int GetBalance(int totalBindCount, int spentBindCount);
  static bool CanAfford(int balance, int cost) { return balance >= std::max(cost, 0); }
  static int Spend(int spentBindCount, int cost);

  // ---- Kinds
  static bool ContainsKind(const Kinds& kinds, BolaElementKind kind);
  static bool IsUnlocked(const Kinds& unlockedKinds, BolaElementKind kind);
  static bool AddKind(Kinds& kinds, BolaElementKind kind);  // false: it was there

  // As bits, kind k at bit k, from 1 to 30.
  static int ToKindMask(const Kinds& kinds);
  static Kinds MissingKinds(const Kinds& kinds, int mask);  // what the list lacks, ascending
  static void MergeKindMask(Kinds& kinds, int mask);
};

}  // namespace Doduva::Bola
