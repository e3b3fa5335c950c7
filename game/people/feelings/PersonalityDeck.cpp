#include "game/people/feelings/PersonalityDeck.h"

#include <numeric>

#include "engine/base/Random.h"
#include "game/people/feelings/PersonalityProfile.h"

namespace Doduva::Emotion {

std::shared_ptr<PersonalityProfile> PersonalityDeck::Draw(int enemyIndex, const Pool& pool) {
  if (pool.empty()) return nullptr;
  const auto index = static_cast<std::size_t>(std::max(enemyIndex, 0));
  std::vector<std::size_t>& order = ordersByPoolLength_[pool.size()];
  while (index >= order.size()) {
    const std::size_t start = order.size();
    order.resize(start + pool.size());
    std::iota(order.begin() + static_cast<std::ptrdiff_t>(start), order.end(), 0);
    for (std::size_t left = pool.size(); left > 1; --left)
      std::swap(order[start + left - 1],
                order[start + static_cast<std::size_t>(Random::Range(0, static_cast<int>(left)))]);
  }
  return pool[order[index]];
}

}  // namespace Doduva::Emotion
