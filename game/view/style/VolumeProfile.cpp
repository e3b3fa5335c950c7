#include "game/view/style/VolumeProfile.h"

namespace Doduva {

ASSET(VolumeProfile);

}  // namespace Doduva
