/*
 * Works out how often a pattern repeats over a box-shaped mesh and writes that to the renderer's
 * property block, so that the shared material stays untouched.
 */
#include "game/view/style/StageSurfaceTiling.h"

#include "engine/picture/Renderer.h"

namespace Doduva {

COMPONENT(StageSurfaceTiling);  // waits for a floor with a pattern

void StageSurfaceTiling::Apply() {
  auto* renderer = Owner().Get<MeshRenderer>();
  if (!renderer || !renderer->mesh) return;
  // Extents are half sizes, hence the 2; the absolute scale keeps mirrored objects positive.
  const Vec3 size = renderer->mesh->bounds.extents * 2.0f * glm::abs(Owner().Scale());
  PropertyBlock block = renderer->Block();
  block.SetVector("_BaseMap_ST", ForMesh(ComputeTilingST(size, tileMeters), *renderer->mesh));
  renderer->SetBlock(std::move(block));
}

Vec4 StageSurfaceTiling::ComputeTilingST(Vec3 size, float tileMeters) {
  // The thinnest side tells which way the box faces, and ties go to the floor. A wall of 6 x 3 x
  // 0.2 m faces z; with tiles of 1.5 m it gets 4 by 2 repeats.
  const bool isFloor = size.y <= size.x && size.y <= size.z, facesZ = !isFloor && size.z <= size.y && size.z <= size.x;
  const Vec2 sides = isFloor ? Vec2(size.x, size.z) : facesZ ? Vec2(size.x, size.y) : Vec2(size.y, size.z);
  return Vec4(glm::max(sides / std::max(tileMeters, 0.05f), Vec2(0.01f)), 0, 0);
}

Vec4 StageSurfaceTiling::ForMesh(Vec4 repeats, const Mesh& mesh) {
  if (mesh.uvs.empty()) return repeats;
  Vec2 low = mesh.uvs.front(), high = low;
  for (const Vec2 uv : mesh.uvs) {
    low = glm::min(low, uv);
    high = glm::max(high, uv);
  }
  // Coordinates from 0 to 2 already repeat twice, so 4 wanted repeats become 2. The lower limit
  // avoids a division by zero.
  const Vec2 span = glm::max(high - low, Vec2(1e-3f));
  return {repeats.x / span.x, repeats.y / span.y, repeats.z, repeats.w};
}

}  // namespace Doduva
