// Shots left of one kind of special bola.
#pragma once

#include "engine/core/Fields.h"
#include "game/Names.h"

namespace Doduva {

struct BolaAmmoEntry {
  int kind = 0;  // a Bola::BolaElementKind
  int count = 0;
  FIELDS(kind, count)
};

}  // namespace Doduva
