/*
 * Puts WaterPuddleSpreadProfile through the ASSET macro, and does nothing else.
 */
#include "game/elements/water/WaterPuddleSpreadProfile.h"

namespace Doduva::Bola {

ASSET(WaterPuddleSpreadProfile);

}  // namespace Doduva::Bola
