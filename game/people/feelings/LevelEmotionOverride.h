// Other people for one level: timid ones, say, or such as nothing surprises. Who has a character of its own keeps it.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Emotion {

class EmotionReactionSet;
class PersonalityProfile;

class LevelEmotionOverride : public Component {
 public:
  std::shared_ptr<EmotionReactionSet> reactionSet;               // people's own unless set
  std::vector<std::shared_ptr<PersonalityProfile>> profilePool;  // likewise
  FIELDS(reactionSet, profilePool)
};

}  // namespace Doduva::Emotion
