// How effects lie on a floor or a wall. Angles in degrees.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

class FloorFxRotation {
 public:
  static Quat Compose(Quat rotation, float yaw) { return AngleAxis(yaw, Up) * rotation; }
  static Quat ComposeAroundNormal(Vec3 normal, float spin);  // its +z stands on the surface
  static float RandomYaw();
  static bool DiffersOnlyByWorldYaw(Quat a, Quat b, float toleranceDeg);
};

}  // namespace Doduva
