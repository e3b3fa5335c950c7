/*
 * Builds a grid mesh in Begin, whose corners Set rewrites and whose new shape Show passes on.
 * Begin must come first, as Set writes through the owner and the mesh stored there. The row and
 * column given to Set must lie within that grid.
 */
#include "game/gimmicks/water/FlowingMesh.h"

#include "engine/picture/Renderer.h"

namespace Doduva {

void FlowingMesh::Begin(SceneObject& owner, int rows, int columns) {
  auto& renderer = owner.GetOrAdd<MeshRenderer>();
  owner_ = &owner;
  columns_ = columns;
  material_ = renderer.OwnMaterial();
  renderer.mesh = mesh_ = std::make_shared<Mesh>();
  const auto count = static_cast<std::size_t>(rows * columns);
  mesh_->positions.resize(count);
  mesh_->normals.resize(count);
  mesh_->uvs.resize(count);
  mesh_->colors.resize(count);
  for (int row = 0; row + 1 < rows; ++row)
    for (int column = 0; column + 1 < columns; ++column) {
      // With 3 columns, row 1 and column 0 give near 3 and far 6, so the triangles are 3 4 6 and 4
      // 7 6.
      const auto near = static_cast<std::uint32_t>(row * columns + column);
      const std::uint32_t far = near + static_cast<std::uint32_t>(columns);
      for (const std::uint32_t corner : {near, near + 1, far, near + 1, far + 1, far})
        mesh_->triangles.push_back(corner);
    }
}

void FlowingMesh::Set(int row, int column, const Corner& corner) {
  const auto i = static_cast<std::size_t>(row * columns_ + column);
  mesh_->positions[i] = owner_->PointToLocal(corner.position);
  mesh_->normals[i] = owner_->DirectionToLocal(corner.normal);
  mesh_->uvs[i] = {corner.across, corner.along};
  mesh_->colors[i] = {corner.foam, corner.width, 0, corner.opacity};
}

void FlowingMesh::Show(float flown) {
  // Summed up over the calls, so the pattern goes on from where it was.
  flown_ += flown;
  mesh_->RecomputeBounds();
  mesh_->Changed();
  if (material_) material_->SetFloat("_ScrollPhase", flown_);
}

void FlowingMesh::SetFade(float fade) {
  if (material_) material_->SetFloat("_Fade", Clamp01(fade));
}

}  // namespace Doduva
