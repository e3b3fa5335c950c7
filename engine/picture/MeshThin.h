// Fewer triangles for the same shape: surfaces that are even need no close net.
#pragma once

#include "engine/picture/Mesh.h"

namespace Engine {

// Moves no surface by more than some metres. The vertices that stay are as they were; joints of bones keep theirs.
// Meshes with blend shapes stay whole.
void Thin(Mesh& mesh, float metres);

}  // namespace Engine
