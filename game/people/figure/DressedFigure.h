// A figure in its clothes as one mesh with two slots: "Skin", which is white, and "Cloth" in the colours of the
// clothes. Meshes are written so: { "maker": "Figure", "figure": "People/Figures/Man", "wears": [ { "cut":
// "People/Clothes/Jeans" } ] }
#pragma once

#include <optional>
#include <vector>

#include "engine/picture/Mesh.h"
#include "game/people/figure/Garment.h"

namespace Doduva::ActiveRagdoll {

class DressedFigure : public Asset {
 public:
  struct Worn {
    std::shared_ptr<Garment> cut;
    std::optional<Color> color, stripes;  // instead of the garment's own
    FIELDS(cut, color, stripes)
  };

  std::string maker;  // "Figure"
  std::shared_ptr<Figure> figure;
  std::vector<Worn> wears;  // what is worn over the others comes last
  FIELDS(maker, figure, wears)

  Mesh BuildMesh() const;

 private:
  struct Piece;
  Piece Measure(const Worn& worn) const;
  Mesh Sew(const Piece& piece, const std::vector<char>& isHidden) const;
};

}  // namespace Doduva::ActiveRagdoll
