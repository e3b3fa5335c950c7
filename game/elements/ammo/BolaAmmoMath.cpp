/*
 * Works on lists that the caller owns and passes in: entries of shots, and plain lists of kinds.
 * Changes to shots go through SetCount, which is where None is turned away, and nearly all amounts
 * pass the clamp first. Sums saturate at the largest int instead of wrapping, so huge or damaged
 * numbers can't turn negative on the way to the cap.
 */
#include "game/elements/ammo/BolaAmmoMath.h"

#include <algorithm>
#include <cstdint>
#include <limits>

namespace Doduva::Bola {

namespace {
constexpr int LowestKind = 1, HighestKind = 30;  // in masks

// Only the top needs a limit: b is never below 0 in the calls here, so the sum can't fall below a.
int Sum(int a, int b) {
  return static_cast<int>(std::min<std::int64_t>(std::int64_t{a} + b, std::numeric_limits<int>::max()));
}

template <class Entries>
auto Find(Entries& entries, BolaElementKind kind) {
  // The first entry of a kind is the one that counts for reading and writing, which is why
  // Sanitize folds doubles into it.
  return std::find_if(entries.begin(), entries.end(),
                      [&](const BolaAmmoEntry& entry) { return entry.kind == static_cast<int>(kind); });
}
}  // namespace

// ---- Shots -------------------------------------------------------------------------------------------

int BolaAmmoMath::Sanitize(int count, int max) { return std::clamp(count, 0, std::max(max, 0)); }

int BolaAmmoMath::GetCount(const Entries& entries, BolaElementKind kind) {
  const auto entry = Find(entries, kind);
  return entry == entries.end() ? 0 : entry->count;
}

bool BolaAmmoMath::HasEntry(const Entries& entries, BolaElementKind kind) {
  return Find(entries, kind) != entries.end();
}

void BolaAmmoMath::SetCount(Entries& entries, BolaElementKind kind, int count) {
  if (kind == BolaElementKind::None) return;
  if (const auto entry = Find(entries, kind); entry != entries.end())
    entry->count = count;
  else
    entries.push_back({static_cast<int>(kind), count});
}

void BolaAmmoMath::Sanitize(Entries& entries, int max) {
  // Backwards, so that erasing shifts only entries that were looked at already. With a cap of 5,
  // {3: 2}, {4: 1}, {3: 7} becomes {3: 7}, {4: 1} and then, after the clamp below, {3: 5}, {4: 1}.
  for (std::size_t i = entries.size(); i-- > 0;) {
    const BolaAmmoEntry entry = entries[i];
    const auto first = Find(entries, static_cast<BolaElementKind>(entry.kind));
    if (first == entries.begin() + static_cast<std::ptrdiff_t>(i)) continue;
    first->count = std::max(first->count, entry.count);
    entries.erase(entries.begin() + static_cast<std::ptrdiff_t>(i));
  }
  for (BolaAmmoEntry& entry : entries) entry.count = Sanitize(entry.count, max);
}

void BolaAmmoMath::EnsureInitial(Entries& entries, BolaElementKind kind, int initial, int max) {
  // An entry with 0 shots is still an entry: somebody who has used everything up gets no first
  // shots again.
  SetCount(entries, kind, Sanitize(HasEntry(entries, kind) ? GetCount(entries, kind) : initial, max));
}

int BolaAmmoMath::Grant(Entries& entries, BolaElementKind kind, int amount, int max) {
  // A negative amount adds nothing. With 8 shots, an amount of 5 and a cap of 10 there are 10
  // afterwards, and that is what is returned.
  SetCount(entries, kind, Sanitize(Sum(GetCount(entries, kind), std::max(amount, 0)), max));
  return GetCount(entries, kind);
}

bool BolaAmmoMath::TryConsume(Entries& entries, BolaElementKind kind, bool unlimited) {
  if (kind == BolaElementKind::None) return false;
  // Unlimited shots leave the stored count as it is, so it is still there should the kind be
  // limited again.
  if (unlimited) return true;
  const int count = GetCount(entries, kind);
  if (count < 1) return false;
  SetCount(entries, kind, count - 1);
  return true;
}

int BolaAmmoMath::ResolveRewardGrant(int baseGrant, int rewardCount) {
  return Sum(std::max(baseGrant, 0), std::max(rewardCount, 0));
}

// ---- The currency ------------------------------------------------------------------------------------

int BolaAmmoMath::GetBalance(int totalBindCount, int spentBindCount) {
  // Taken in 64 bits, as the difference may not fit an int. With 100 earned and 130 spent it is 0,
  // not a debt.
  return static_cast<int>(
      std::clamp<std::int64_t>(std::int64_t{totalBindCount} - spentBindCount, 0, std::numeric_limits<int>::max()));
}

int BolaAmmoMath::Spend(int spentBindCount, int cost) { return Sum(std::max(spentBindCount, 0), std::max(cost, 0)); }

// ---- Kinds -------------------------------------------------------------------------------------------

bool BolaAmmoMath::ContainsKind(const Kinds& kinds, BolaElementKind kind) {
  return kind != BolaElementKind::None && std::find(kinds.begin(), kinds.end(), static_cast<int>(kind)) != kinds.end();
}

bool BolaAmmoMath::IsUnlocked(const Kinds& unlockedKinds, BolaElementKind kind) {
  return kind == AlwaysUnlockedKind || ContainsKind(unlockedKinds, kind);
}

bool BolaAmmoMath::AddKind(Kinds& kinds, BolaElementKind kind) {
  if (kind == BolaElementKind::None || ContainsKind(kinds, kind)) return false;
  kinds.push_back(static_cast<int>(kind));
  return true;
}

int BolaAmmoMath::ToKindMask(const Kinds& kinds) {
  int mask = 0;
  for (const int kind : kinds)
    if (kind >= LowestKind && kind <= HighestKind) mask |= 1 << kind;
  return mask;
}

BolaAmmoMath::Kinds BolaAmmoMath::MissingKinds(const Kinds& kinds, int mask) {
  Kinds missing;
  // Going through the bits and not the list gives the ascending order, and bits 0 and 31 are never
  // looked at.
  for (int kind = LowestKind; kind <= HighestKind; ++kind)
    if (mask >> kind & 1 && !ContainsKind(kinds, static_cast<BolaElementKind>(kind))) missing.push_back(kind);
  return missing;
}

void BolaAmmoMath::MergeKindMask(Kinds& kinds, int mask) {
  const Kinds missing = MissingKinds(kinds, mask);
  kinds.insert(kinds.end(), missing.begin(), missing.end());
}

}  // namespace Doduva::Bola
