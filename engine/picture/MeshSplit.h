// A mesh in two, along any line across it: hems, stripes, bites.
#pragma once

#include <array>
#include <functional>
#include <vector>

#include "engine/picture/Mesh.h"

namespace Engine {

struct MeshSplit {
  Mesh below, above;
  std::vector<std::array<std::uint32_t, 2>> seam;  // edges of the lower part along the line, as its triangles have them

  // The line runs where the value passes 0. It is asked for each corner of each triangle.
  MeshSplit(const Mesh& mesh, const std::function<float(std::uint32_t vertex, std::size_t triangle)>& value);
};

}  // namespace Engine
