// Where a crystal stands and how large it must be to hold a body.
#pragma once

#include <vector>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

struct CrystalFit {
  Vec3 basePoint{};              // middle of its foot
  float radius = 0, height = 0;  // m, of the body
  Vec3 up{0, 1, 0};              // its axis, of any length
  std::vector<float>
      radiusProfile;  // the body's width in equal bands from the foot up, shares of the radius; empty: even

  Vec3 AxisUp() const { return LengthSquared(up) > 1e-6f ? Normalize(up) : Up; }
  // Of a crystal mesh, whose prism is 1 m wide and 0.75 m high. The margins are shares that it is larger than the body.
  Vec3 ToLocalScale(float radiusMargin, float heightMargin) const {
    const float width = 2 * radius * (1 + radiusMargin);
    return {width, height * (1 + heightMargin) / 0.75f, width};
  }
};

}  // namespace Doduva::Bola
