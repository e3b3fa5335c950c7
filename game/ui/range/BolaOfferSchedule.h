// In which order elements are offered after clears, round and round, and how long the player waits for each.
#pragma once

#include <vector>

#include "engine/core/Assets.h"
#include "game/Names.h"
#include "game/elements/BolaElementKind.h"

namespace Doduva::Bola {

class BolaOfferSchedule : public Asset {
 public:
  struct Entry {
    BolaElementKind kind = BolaElementKind::None;
    int intervalLevels = 10;  // since the last offer
    FIELDS(kind, intervalLevels)
  };
  std::vector<Entry> entries;  // players' records hold places in it: only ever append
  FIELDS(entries)
};

}  // namespace Doduva::Bola
