/*
 * Picks the loop for a level by its name.
 */
#include "game/sound/AmbientBedSettings.h"

#include "engine/sound/Sound.h"
#include "game/NameParts.h"

namespace Doduva {

ASSET(AmbientBedSettings);

const AmbientBedSettings::Row* AmbientBedSettings::FindRow(std::string_view levelName) const {
  // Rows without a clip are passed over, so a later one can still fit. The result points into rows
  // and holds only while they stay unchanged.
  for (const Row& row : rows)
    if (row.clip && NameContains(levelName, row.contains)) return &row;
  return nullptr;
}

}  // namespace Doduva
