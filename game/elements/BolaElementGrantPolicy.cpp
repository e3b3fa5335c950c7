/*
 * Holds the ASSET entry of the grant policy, with the element type complete.
 */
#include "game/elements/BolaElementGrantPolicy.h"

#include "game/elements/BolaElementDefinition.h"

namespace Doduva::Bola {

ASSET(BolaElementGrantPolicy);

}  // namespace Doduva::Bola
