/*
 * Fetches the toy's mesh from the assets by its path.
 */
#include "game/elements/water/WaterToyWeightMesh.h"

#include "engine/picture/Mesh.h"

namespace Doduva::Bola {

std::shared_ptr<Mesh> WaterToyWeightMesh::Shared() { return Assets::Load<Mesh>("Meshes/WaterToy"); }

}  // namespace Doduva::Bola
