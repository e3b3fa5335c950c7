/*
 * Holds the ASSET line for the range's settings, plain data too.
 */
#include "game/ui/range/ShootingRangeConfig.h"

namespace Doduva {

ASSET(ShootingRangeConfig);

}  // namespace Doduva
