/*
 * Looks for a compatible set by repeated random tries: a hero first, then the others in shuffled
 * order, each taken if it goes with all those already chosen. An empty result after the last try
 * means that none was found, not that none exists.
 */
#include "game/gimmicks/hiding/CamoSlotSelector.h"

#include <algorithm>

namespace Doduva {

std::optional<std::vector<int>> CamoSlotSelector::TrySelect(std::span<const CamoSlot> slots, int count,
                                                            RandomStream& random, int maxAttempts) {
  std::vector<int> heroes, others;
  for (int i = 0; i < static_cast<int>(slots.size()); ++i)
    (slots[static_cast<std::size_t>(i)].kind == CamoSlotKind::Hero ? heroes : others).push_back(i);
  if (count <= 0 || heroes.empty() || static_cast<int>(others.size()) < count - 1) return std::nullopt;

  // An early pick can shut out the rest, so each try starts over with a new hero and order.
  for (int attempt = 0; attempt < maxAttempts; ++attempt) {
    std::vector<int> chosen{heroes[static_cast<std::size_t>(random.Below(static_cast<int>(heroes.size())))]};
    Shuffle(others, random);
    for (const int candidate : others)
      if (static_cast<int>(chosen.size()) < count && CompatibleWithAll(slots, chosen, candidate))
        chosen.push_back(candidate);
    if (static_cast<int>(chosen.size()) == count) return chosen;
  }
  return std::nullopt;
}

void CamoSlotSelector::Shuffle(std::vector<int>& list, RandomStream& random) {
  // From the end down; i itself may be drawn, so an entry can stay where it is.
  for (int i = static_cast<int>(list.size()) - 1; i > 0; --i)
    std::swap(list[static_cast<std::size_t>(i)], list[static_cast<std::size_t>(random.Below(i + 1))]);
}

bool CamoSlotSelector::CompatibleWithAll(std::span<const CamoSlot> slots, std::span<const int> chosen, int candidate) {
  const auto allows = [&](int one, int other) {
    return (slots[static_cast<std::size_t>(one)].compatibilityMask >> other & 1) != 0;
  };
  // Both masks must agree, since masks given by hand may be one-sided.
  return std::all_of(chosen.begin(), chosen.end(),
                     [&](int other) { return allows(candidate, other) && allows(other, candidate); });
}

}  // namespace Doduva
