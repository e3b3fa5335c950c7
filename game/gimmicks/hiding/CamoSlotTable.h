// The hiding places of a level, and how many of them are taken.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/gimmicks/hiding/CamoSlot.h"

namespace Doduva {

class CamoSlotTable : public Component {
 public:
  static constexpr int MaxSlots = 32;  // bits of a mask
  std::vector<CamoSlot> slots;
  int minEnemies = 3, maxEnemies = 5;
  FIELDS(slots, minEnemies, maxEnemies)
};

}  // namespace Doduva
