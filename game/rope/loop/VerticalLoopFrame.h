// Where a vertical loop is laid out on a person. Its local coordinates are (u, v, x): u forward, v up the
// body from the height where the loop passes between the legs, x to the side, out of the loop's plane.
#pragma once

#include "engine/base/Maths.h"

namespace Doduva::Bola::Sim {

using Engine::Vec3;

struct VerticalLoopFrame {
  Vec3 origin{};           // world point of local (0, 0, 0)
  Vec3 up{0, 1, 0};        // unit direction of v: the body's axis
  Vec3 lateral{1, 0, 0};   // unit direction of x: across the loop's plane
  Vec3 forward{0, 0, -1};  // unit direction of u: up × lateral

  Vec3 ToWorld(float u, float v, float x) const { return origin + forward * u + up * v + lateral * x; }
  Vec3 ToWorld(Vec3 local) const { return ToWorld(local.x, local.y, local.z); }
  Vec3 ToLocal(Vec3 world) const { return DirectionToLocal(world - origin); }

  Vec3 DirectionToWorld(Vec3 local) const { return forward * local.x + up * local.y + lateral * local.z; }
  Vec3 DirectionToLocal(Vec3 world) const {
    return {Engine::Dot(world, forward), Engine::Dot(world, up), Engine::Dot(world, lateral)};
  }
};

}  // namespace Doduva::Bola::Sim
