/*
 * Finds the light preset for a level by the start of its name.
 */
#include "game/view/style/LevelLightingTable.h"

#include "game/view/style/LevelLightingPreset.h"

namespace Doduva {

ASSET(LevelLightingTable);

std::shared_ptr<LevelLightingTable> LevelLightingTable::Load() {
  return Assets::Load<LevelLightingTable>(ResourcePath);
}

std::shared_ptr<LevelLightingPreset> LevelLightingTable::Resolve(std::string_view levelName) const {
  const Entry* best = nullptr;
  for (const Entry& entry : entries) {
    if (!entry.preset || entry.namePrefix.empty() || !levelName.starts_with(entry.namePrefix)) continue;
    // "Level_013_Harbor_" (17 letters) beats "Level_013_" (10), in whatever order they are listed.
    // Among equally long prefixes the first stays.
    if (!best || entry.namePrefix.size() > best->namePrefix.size()) best = &entry;
  }
  return best ? best->preset : nullptr;
}

}  // namespace Doduva
