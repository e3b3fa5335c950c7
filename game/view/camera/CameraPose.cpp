/*
 * Formats a pose as text and turns a look direction into a pose's angles.
 */
#include "game/view/camera/CameraPose.h"

#include <fmt/format.h>

namespace Doduva {

std::string CameraPose::ToString() const {
  return fmt::format("pos({:.2f},{:.2f},{:.2f}) pitch{:.1f} yaw{:.1f} fov{:.1f}", position.x, position.y, position.z,
                     pitchDeg, yawDeg, fovDeg);
}

CameraPose CameraPose::FromLook(Vec3 position, Vec3 forward, float fovDeg) {
  forward = DirectionOr(forward, Forward);
  // Pitch counts downwards, hence the minus: forward.y = −0.5 gives 30 degrees. The clamp keeps
  // rounding from pushing asin out of its range.
  return {position, -std::asin(Clamp(forward.y, -1.0f, 1.0f)) * RadToDeg, YawOf(forward), fovDeg};
}

}  // namespace Doduva
