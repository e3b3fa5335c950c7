// The surface of anything whose distance from a point can be told: living shapes, melted together.
#pragma once

#include <functional>

#include "engine/picture/Mesh.h"

namespace Engine::Shapes {

struct Solid {
  std::function<float(Vec3)> distance;  // m, below 0 inside; roughly right everywhere, and right near the surface
  Bounds box;                           // what of it is wanted: a surface that leaves the box ends there, open
  float cell = 0.02f;                   // m between vertices
  std::function<float(Vec3, Vec3& slope)> withSlope;  // the same, and the unit vector away from it; only for speed
};
Mesh Surface(const Solid& solid);  // positions, normals and triangles

}  // namespace Engine::Shapes
