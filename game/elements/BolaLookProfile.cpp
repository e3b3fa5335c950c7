/*
 * Holds the ASSET entries of the look profiles, the plain one and those of the single kinds, in
 * one place. The headers of the kinds are here for the types that these entries name.
 */
#include "game/elements/BolaLookProfile.h"

#include "game/elements/electric/BolaElectricLookProfile.h"
#include "game/elements/fire/BolaFireLookProfile.h"
#include "game/elements/ice/BolaIceLookProfile.h"
#include "game/elements/magnet/BolaMagnetLookProfile.h"
#include "game/elements/water/BolaWaterLookProfile.h"
#include "game/elements/wind/BolaWindLookProfile.h"

namespace Doduva::Bola {

ASSET(BolaPlainLookProfile);
ASSET(BolaElectricLookProfile);
ASSET(BolaFireLookProfile);
ASSET(BolaIceLookProfile);
ASSET(BolaMagnetLookProfile);
ASSET(BolaWaterLookProfile);
ASSET(BolaWindLookProfile);

}  // namespace Doduva::Bola
