// Paper masks that are cut out of pictures. A mesh names one of them:
//   { "maker": "Mask", "set": "People/Masks/All", "mask": "Dinosaur" }
// Its material shows the same picture: { "blend": "Cutout", "_BaseMap": "People/Masks/Dinosaur" }
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/picture/Material.h"
#include "engine/picture/Mesh.h"
#include "game/Names.h"

namespace Doduva::ActiveRagdoll {

struct MaskMeshEntry {
  std::string name;  // the picture's unless given
  std::shared_ptr<Texture> texture;
  float widthMeters = 0.55f;     // of the whole picture, its transparent margins included
  float curvatureRadius = 0.4f;  // m, of the ball that it is bent onto; heads have 0.36 with some air
  float thickness = 0.025f;      // m
  int gridCells = 24;            // 8..48 across and down; from 16 on it keeps tears and drops of sweat
  int alphaThreshold = 64;       // 0..255 from which a pixel belongs to it
  int minIslandCells = 2;        // fewer cells alone are specks
  float rimUvInsetCells = 1;     // from so far inside its edges take their colour
  FIELDS(name, texture, widthMeters, curvatureRadius, thickness, gridCells, alphaThreshold, minIslandCells,
         rimUvInsetCells)

  Mesh BuildMesh() const;
};

class MaskMeshSet : public Asset {
 public:
  std::vector<MaskMeshEntry> entries;
  FIELDS(entries)

  int Count() const { return static_cast<int>(entries.size()); }
  int IndexOfTexture(const Texture* texture) const;              // −1 when there is none
  const MaskMeshEntry* FindByName(std::string_view name) const;  // null when there is none

  void OnLoaded() override;
};

}  // namespace Doduva::ActiveRagdoll
