/*
 * Registers CameraFramingHint with the engine as a component, nothing more.
 */
#include "game/presentation/CameraFramingHint.h"

namespace Doduva {

COMPONENT(CameraFramingHint);

}  // namespace Doduva
