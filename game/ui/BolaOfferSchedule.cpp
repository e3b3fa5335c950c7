/*
 * Applies the ASSET macro to a type that adds nothing to Asset.
 */
#include "game/ui/BolaOfferSchedule.h"

namespace Doduva::Bola {

ASSET(BolaOfferSchedule);

}  // namespace Doduva::Bola
