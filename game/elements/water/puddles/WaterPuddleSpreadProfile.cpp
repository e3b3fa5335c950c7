/*
 * Holds just the ASSET line of the profile; its settings and defaults stand in the header.
 */
#include "game/elements/water/puddles/WaterPuddleSpreadProfile.h"

namespace Doduva::Bola {

ASSET(WaterPuddleSpreadProfile);

}  // namespace Doduva::Bola
