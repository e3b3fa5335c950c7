#include "game/elements/BolaElementGrantPolicy.h"

namespace Doduva::Bola {

ASSET(BolaElementGrantPolicy);

}  // namespace Doduva::Bola
