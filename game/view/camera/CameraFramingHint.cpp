/*
 * Ties the framing hint to the component macro; LevelFovFitter reads its fields.
 */
#include "game/view/camera/CameraFramingHint.h"

namespace Doduva {

COMPONENT(CameraFramingHint);

}  // namespace Doduva
