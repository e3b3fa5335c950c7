/*
 * Holds only the component's registration, beside the headers of its two asset types.
 */
#include "game/people/feelings/LevelEmotionOverride.h"

#include "game/people/feelings/EmotionReactionSet.h"
#include "game/people/feelings/PersonalityProfile.h"

namespace Doduva::Emotion {

COMPONENT(LevelEmotionOverride);

}  // namespace Doduva::Emotion
