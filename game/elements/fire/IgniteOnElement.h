// Lets something flammable catch fire from bolas, fires, burning people and explosions near it.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {

class IgniteOnElement : public Component {
 public:
  static constexpr bool Single = true;

  static bool WithinCircleXZ(Vec3 point, Vec3 center, float radius) {  // whatever their heights
    return LengthSquared(Flat(point - center)) <= radius * radius;
  }
};

}  // namespace Doduva::Bola
