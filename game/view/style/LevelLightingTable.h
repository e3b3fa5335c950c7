// Levels that are lit in a way of their own, whatever their style.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Assets.h"
#include "game/Names.h"

namespace Doduva {

class LevelLightingPreset;

class LevelLightingTable : public Asset {
 public:
  static constexpr std::string_view ResourcePath = "VisualStyle/LevelLightingTable";

  struct Entry {
    std::string namePrefix;  // of the levels' templates: "Level_013_Harbor_"
    std::shared_ptr<LevelLightingPreset> preset;
    FIELDS(namePrefix, preset)
  };
  std::vector<Entry> entries;
  FIELDS(entries)

  static std::shared_ptr<LevelLightingTable> Load();  // null when there is none
  std::shared_ptr<LevelLightingPreset> Resolve(
      std::string_view levelName) const;  // by the longest prefix; null without one
};

}  // namespace Doduva
