/*
 * Counts throws toward a randomly drawn due count and picks tints; the caller keeps the returned
 * count and next and passes them to the following call.
 */
#include "game/rope/RareRopeMath.h"

#include <algorithm>

#include "engine/base/Random.h"

namespace Doduva::Bola::Sim {

RareRopeMath::Throw RareRopeMath::Advance(int count, int next, int intervalMin, int intervalMax,
                                          Engine::RandomStream& random) {
  // From count 4 with an interval of 3, next becomes 7: two ordinary throws, then a rare one.
  if (next < 1) next = count + RollInterval(intervalMin, intervalMax, random);
  ++count;
  if (count < next) return {false, count, next};
  return {true, count, count + RollInterval(intervalMin, intervalMax, random)};
}

int RareRopeMath::RollInterval(int intervalMin, int intervalMax, Engine::RandomStream& random) {
  const int low = std::max(intervalMin, 1);
  // The + 1 lets intervalMax itself be drawn.
  return random.Between(low, std::max(intervalMax, low) + 1);
}

std::optional<Engine::Color> RareRopeMath::TryPickTint(std::span<const Engine::Color> tints,
                                                       Engine::RandomStream& random) {
  if (tints.empty()) return std::nullopt;
  return tints[random.Below(static_cast<int>(tints.size()))];
}

}  // namespace Doduva::Bola::Sim
