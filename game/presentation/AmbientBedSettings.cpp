/*
 * Picks a level's row by its name: the first with a clip and a match wins, so order counts.
 */
#include "game/presentation/AmbientBedSettings.h"

#include "engine/sound/Sound.h"
#include "game/presentation/NameParts.h"

namespace Doduva {

ASSET(AmbientBedSettings);

const AmbientBedSettings::Row* AmbientBedSettings::FindRow(std::string_view levelName) const {
  for (const Row& row : rows)
    if (row.clip && NameContains(levelName, row.contains)) return &row;
  return nullptr;
}

}  // namespace Doduva
