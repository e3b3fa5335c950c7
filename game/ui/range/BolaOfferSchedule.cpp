/*
 * Holds the ASSET line for the schedule, which is plain data.
 */
#include "game/ui/range/BolaOfferSchedule.h"

namespace Doduva::Bola {

ASSET(BolaOfferSchedule);

}  // namespace Doduva::Bola
