#include "game/presentation/VolumeProfile.h"

namespace Doduva {

ASSET(VolumeProfile);

}  // namespace Doduva
