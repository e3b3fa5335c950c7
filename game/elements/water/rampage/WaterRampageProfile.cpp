/*
 * Holds the ASSET entries of the shared water rampage profile and of both arms' profiles.
 */
#include "game/elements/water/rampage/WaterRampageProfile.h"

#include "game/elements/water/rampage/WaterRampageArmAProfile.h"
#include "game/elements/water/rampage/WaterRampageArmBProfile.h"

namespace Doduva::Bola {

ASSET(WaterRampageProfile);
ASSET(WaterRampageArmAProfile);
ASSET(WaterRampageArmBProfile);

}  // namespace Doduva::Bola
