#include "game/elements/BolaLookProfile.h"

#include "game/elements/BolaElectricLookProfile.h"
#include "game/elements/BolaFireLookProfile.h"
#include "game/elements/BolaIceLookProfile.h"
#include "game/elements/BolaMagnetLookProfile.h"
#include "game/elements/BolaWaterLookProfile.h"
#include "game/elements/BolaWindLookProfile.h"

namespace Doduva::Bola {

ASSET(BolaPlainLookProfile);
ASSET(BolaElectricLookProfile);
ASSET(BolaFireLookProfile);
ASSET(BolaIceLookProfile);
ASSET(BolaMagnetLookProfile);
ASSET(BolaWaterLookProfile);
ASSET(BolaWindLookProfile);

}  // namespace Doduva::Bola
