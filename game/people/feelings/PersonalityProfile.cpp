/*
 * Holds only the asset's registration; its values stand in the header.
 */
#include "game/people/feelings/PersonalityProfile.h"

namespace Doduva::Emotion {

ASSET(PersonalityProfile);

}  // namespace Doduva::Emotion
