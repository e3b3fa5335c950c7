// How the drag line is drawn: the line itself and a ball at each end.
#pragma once

#include <array>
#include <memory>

#include "engine/picture/Material.h"
#include "game/Names.h"

namespace Doduva::Bola {

struct StrokeLine {
  std::shared_ptr<Material> material;              // null: the level's
  float widthScale = 1;                            // 0.1..1
  bool tiled = false;                              // its texture repeats along the line
  float ballScale = 0;                             // m, diameter; 0: no balls
  std::array<std::shared_ptr<Material>, 2> balls;  // where it begins and at the finger; null: the thrown weights'
};

}  // namespace Doduva::Bola
