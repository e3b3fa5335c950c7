// Fewer triangles for the same shape: surfaces that are even need no close net.
#pragma once

#include "engine/picture/Mesh.h"

namespace Engine {

// Moves no surface by more than some metres. The vertices that stay are as they were; joints of bones keep theirs.
// Meshes with blend shapes stay whole.
void Thin(Mesh& mesh, float metres);

// A shadow shows neither colours nor seams nor what is finer than its pixels: a coarse copy throws the same one.
void MakeCaster(const Mesh& mesh);       // takes too long for the midst of play
const Mesh& CasterOf(const Mesh& mesh);  // the mesh itself when it has none, or has changed since

}  // namespace Engine
