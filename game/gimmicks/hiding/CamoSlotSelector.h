// Draws hiding places whose people don't hide each other: one of the kind Hero, and others that go with it. The same
// stream draws the same ones.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "engine/base/Random.h"
#include "game/Names.h"
#include "game/gimmicks/hiding/CamoSlot.h"

namespace Doduva {

class CamoSlotSelector {
 public:
  static constexpr int DefaultMaxAttempts = 64;

  // Indices of so many slots, the hero first; none when they can't be found.
  static std::optional<std::vector<int>> TrySelect(std::span<const CamoSlot> slots, int count, RandomStream& random,
                                                   int maxAttempts = DefaultMaxAttempts);
  static void Shuffle(std::vector<int>& list, RandomStream& random);
  static bool CompatibleWithAll(std::span<const CamoSlot> slots, std::span<const int> chosen, int candidate);
};

}  // namespace Doduva
