/*
 * Turns a person into a place in the level's list, and that place into a character from a shuffled
 * order. The orders are kept by pool length and grow by whole rounds, so what has been dealt
 * stays.
 */
#include "game/people/feelings/PersonalityDeck.h"

#include <numeric>

#include "engine/base/Random.h"
#include "game/levels/InLevel.h"
#include "game/people/feelings/EnemyEmotionController.h"
#include "game/people/feelings/PersonalityProfile.h"

namespace Doduva::Emotion {

int PersonalityDeck::IndexOf(const EnemyEmotionController& person) {
  const auto find = [&] { return std::find(people_.begin(), people_.end(), &person); };
  if (find() == people_.end()) {
    const auto people = InLevel::RootOf(person).AllInChildren<EnemyEmotionController>(Search::IncludeInactive);
    people_.assign(people.begin(), people.end());
  }
  // Somebody whom even the new search doesn't find gets the list's size.
  return static_cast<int>(find() - people_.begin());
}

std::shared_ptr<PersonalityProfile> PersonalityDeck::Draw(int enemyIndex, const Pool& pool) {
  if (pool.empty()) return nullptr;
  const auto index = static_cast<std::size_t>(std::max(enemyIndex, 0));
  std::vector<std::size_t>& order = ordersByPoolLength_[pool.size()];
  while (index >= order.size()) {
    const std::size_t start = order.size();
    order.resize(start + pool.size());
    std::iota(order.begin() + static_cast<std::ptrdiff_t>(start), order.end(), 0);
    // Shuffles the new round alone: with 3 profiles, index 4 adds places 3 to 5 and leaves 0 to 2
    // as dealt.
    for (std::size_t left = pool.size(); left > 1; --left)
      std::swap(order[start + left - 1],
                order[start + static_cast<std::size_t>(Random::Range(0, static_cast<int>(left)))]);
  }
  return pool[order[index]];
}

}  // namespace Doduva::Emotion
