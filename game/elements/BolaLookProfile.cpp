#include "game/elements/BolaLookProfile.h"

namespace Doduva::Bola {

ASSET(BolaPlainLookProfile);

}  // namespace Doduva::Bola
