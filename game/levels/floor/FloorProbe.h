// What counts as floor, and where it is below a point.
#pragma once

#include <optional>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Engine {
class Collider;
}

namespace Doduva {

class FloorProbe {
 public:
  static std::optional<float> TryMeasureFloorY(Vec3 origin, float distance);  // height in the world

  struct Floor {
    float y = -Infinity;  // height in the world
    Collider* collider = nullptr;
  };
  // The nearest one within so many metres below. With a radius, the floor under a ball of that size.
  static std::optional<Floor> TryMeasureFloor(Vec3 origin, float distance, bool staticBindablesAreFloor = false,
                                              float probeRadius = 0);
  // That onto which something at this place falls, never up onto the wall beside it. Without one there is no collider.
  static Floor Below(Vec3 point, float distance = 30);

  static bool IsFloorCollider(const Collider* collider, bool staticBindablesAreFloor = false);
  static bool IsFloorCollider(bool isBindable, bool hasRigidbody, bool isKinematic, bool staticBindablesAreFloor,
                              bool isDecorative);
};

}  // namespace Doduva
