// Deals characters to the people of a level: shuffled anew each time, and nobody's comes again before all have been
// dealt.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Emotion {

class EnemyEmotionController;
class PersonalityProfile;

class PersonalityDeck : public Component {
 public:
  static constexpr bool Single = true;
  using Pool = std::vector<std::shared_ptr<PersonalityProfile>>;

  int IndexOf(const EnemyEmotionController& person);  // among the people of the level, from top to bottom

  // The same for the same person; null from an empty pool.
  std::shared_ptr<PersonalityProfile> Draw(int enemyIndex, const Pool& pool);

 private:
  std::vector<Ref<const EnemyEmotionController>> people_;  // as somebody new has last found them
  std::map<std::size_t, std::vector<std::size_t>> ordersByPoolLength_;
};

}  // namespace Doduva::Emotion
