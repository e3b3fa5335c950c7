// What the table of the last real level opens for special bolas. The launcher, the menus and the range read it;
// practice levels leave it as it is.
#pragma once

#include "engine/core/PerRun.h"
#include "game/Names.h"

namespace Doduva {

struct TableGates {
  bool shootingRange = false;
  bool bolaAmmo = false;
  bool weightAnchorFix = false;
  bool equip = false;

  static PerRun<TableGates> Current;  // TableGates::Current->bolaAmmo
};

}  // namespace Doduva
