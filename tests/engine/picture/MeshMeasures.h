// Whether a mesh is a closed body, and how large.
#pragma once

#include <map>

#include "engine/picture/Mesh.h"

namespace Engine {

inline float VolumeOf(const Mesh& mesh) {
  float volume = 0;
  for (std::size_t i = 0; i < mesh.triangles.size(); i += 3)
    volume += Dot(mesh.positions[mesh.triangles[i]],
                  Cross(mesh.positions[mesh.triangles[i + 1]], mesh.positions[mesh.triangles[i + 2]])) /
              6;
  return volume;
}

// Edges that don't meet another triangle's: holes, and sides that are turned the wrong way.
inline int OpenEdges(const Mesh& mesh) {
  const auto key = [&](std::uint32_t index) {
    const glm::ivec3 p(glm::round(mesh.positions[index] * 20000.0f));
    return std::array{p.x, p.y, p.z};
  };
  std::map<std::pair<std::array<int, 3>, std::array<int, 3>>, int> edges;
  for (std::size_t i = 0; i < mesh.triangles.size(); i += 3)
    for (std::size_t k = 0; k < 3; ++k) {
      const auto a = key(mesh.triangles[i + k]), b = key(mesh.triangles[i + (k + 1) % 3]);
      ++edges[{a, b}];
      --edges[{b, a}];
    }
  int open = 0;
  for (const auto& [edge, count] : edges) open += count != 0;
  return open;
}

}  // namespace Engine
