/*
 * Fills the rectangle once with copies of one tile, in columns centred on its object.
 */
#include "game/gimmicks/rink/RinkTiles.h"

namespace Doduva {

COMPONENT(RinkTiles);

void RinkTiles::OnCreate() {
  if (!tile || tileRadius <= 0) return;
  const float stepX = tileRadius * 1.5f, stepZ = tileRadius * std::sqrt(3.0f);
  const int columns = static_cast<int>(std::ceil(size.x / 2 / stepX)),
            rows = static_cast<int>(std::ceil(size.y / 2 / stepZ));
  for (int column = -columns; column <= columns; ++column)
    for (int row = -rows; row <= rows; ++row) {
      SceneObject& placed = Instantiate(*tile, &Owner());
      // Odd columns shift by half a tile so that the hexagons interlock; -1 % 2 is -1, which
      // counts as true too.
      placed.SetLocalPosition({column * stepX, 0, (row + (column % 2 ? 0.5f : 0)) * stepZ});
      placed.SetLocalScale({tileRadius, 1, tileRadius});
    }
}

}  // namespace Doduva
