// Fewer triangles for the same shape: surfaces that are even need no close net.
#pragma once

#include <span>

#include "engine/picture/Mesh.h"

namespace Engine {

// Moves no surface by more than some metres. The vertices that stay are as they were; joints of bones keep theirs.
// Meshes with blend shapes stay whole.
void Thin(Mesh& mesh, float metres);

// The same vertices with fewer triangles, for what is small in the picture.
struct PlainerMesh {
  float metres = 0;  // that a vertex which went may lie off the plane of those that stayed; its surface moves less
  std::vector<std::uint32_t> triangles;
  std::vector<Mesh::Part> parts;
};
void MakePlainer(const Mesh& mesh);                        // and its casters; takes too long for the midst of play
std::span<const PlainerMesh> PlainerOf(const Mesh& mesh);  // the finest first; none when it has changed since
void SharePlainer(const Mesh& from, const Mesh& with);     // with a copy that blend shapes move

// A shadow shows neither colours nor seams nor what is finer than its pixels: a coarse copy throws the same one. A
// still coarser one goes with what is drawn plainer. The mesh itself when it has none, or has changed since.
const Mesh& CasterOf(const Mesh& mesh, bool isPlainer = false);

}  // namespace Engine
