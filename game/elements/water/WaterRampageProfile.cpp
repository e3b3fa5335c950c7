/*
 * Puts the common rampage profile and those of both arms through the ASSET macro.
 */
#include "game/elements/water/WaterRampageProfile.h"

#include "game/elements/water/WaterRampageArmAProfile.h"
#include "game/elements/water/WaterRampageArmBProfile.h"

namespace Doduva::Bola {

ASSET(WaterRampageProfile);
ASSET(WaterRampageArmAProfile);
ASSET(WaterRampageArmBProfile);

}  // namespace Doduva::Bola
