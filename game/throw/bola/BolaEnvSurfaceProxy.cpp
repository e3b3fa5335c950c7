/*
 * Applies the COMPONENT macro to BolaEnvSurfaceProxy, which has no behaviour.
 */
#include "game/throw/bola/BolaEnvSurfaceProxy.h"

namespace Doduva::Bola {

COMPONENT(BolaEnvSurfaceProxy);

}  // namespace Doduva::Bola
