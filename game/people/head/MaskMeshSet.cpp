/*
 * Looks up masks by name or picture and builds their meshes on demand. A recipe names a set and a
 * mask in it; the maker registered here resolves that entry, which runs the steps of MaskMeshMath
 * on its picture.
 */
#include "game/people/head/MaskMeshSet.h"

#include "engine/picture/MeshMaker.h"
#include "game/people/head/MaskMeshMath.h"

namespace Doduva::ActiveRagdoll {

ASSET(MaskMeshSet);

void MaskMeshSet::OnLoaded() {
  for (MaskMeshEntry& entry : entries)
    if (entry.name.empty() && entry.texture) entry.name = entry.texture->name;
}

// A null texture finds nothing, even if an entry has no picture itself.
int MaskMeshSet::IndexOfTexture(const Texture* texture) const {
  const auto found =
      std::ranges::find_if(entries, [&](const MaskMeshEntry& entry) { return entry.texture.get() == texture; });
  return !texture || found == entries.end() ? -1 : static_cast<int>(found - entries.begin());
}

// Of entries with the same name the first one wins.
const MaskMeshEntry* MaskMeshSet::FindByName(std::string_view name) const {
  const auto found = std::ranges::find(entries, name, &MaskMeshEntry::name);
  return name.empty() || found == entries.end() ? nullptr : &*found;
}

// Needs a texture with a width above zero, as it is read without a check; MaskRecipe makes sure
// that there is one.
Mesh MaskMeshEntry::BuildMesh() const {
  const int cells = Clamp(gridCells, 8, 48);
  MaskMeshMath::Occupancy occupancy =
      MaskMeshMath::BuildOccupancy(texture->pixels, texture->width, texture->height, cells, cells, alphaThreshold);
  MaskMeshMath::PruneIslands(occupancy, cells, cells, minIslandCells);
  // Keeps the picture's proportions: 0.55 m wide at 512 × 256 pixels becomes 0.275 m high.
  const float height = widthMeters * static_cast<float>(texture->height) / static_cast<float>(texture->width);
  MaskMeshMath::MaskMeshData data = MaskMeshMath::BuildMeshData(occupancy, cells, cells, widthMeters, height,
                                                                curvatureRadius, thickness, rimUvInsetCells);
  Mesh mesh;
  mesh.positions = std::move(data.vertices);
  mesh.uvs = std::move(data.uvs);
  mesh.triangles.assign(data.triangles.begin(), data.triangles.end());
  // Normals come from positions and triangles, so both must be filled in first.
  mesh.RecomputeNormals();
  return mesh;
}

namespace {

class MaskRecipe : public Asset {
 public:
  std::string maker;  // "Mask"
  std::shared_ptr<MaskMeshSet> set;
  std::string mask;  // by its name in the set
  FIELDS(maker, set, mask)

  Mesh BuildMesh() const {
    const MaskMeshEntry* entry = set ? set->FindByName(mask) : nullptr;
    if (!entry || !entry->texture) throw std::runtime_error("the set has no mask '" + mask + "' with a picture");
    return entry->BuildMesh();
  }
};
ASSET(MaskRecipe);
const MeshMakerOf<MaskRecipe> maker("Mask");

}  // namespace

}  // namespace Doduva::ActiveRagdoll
