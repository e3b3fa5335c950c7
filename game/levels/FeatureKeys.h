// The one rule for feature keys: the level is asked first, then the table that is being played.
#pragma once

#include <string_view>

#include "game/Names.h"
#include "game/levels/LevelFeatureKeys.h"

namespace Engine {
class Component;
}

namespace Doduva {

class Level;
class LevelTable;

class FeatureKeys {
 public:
  static bool IsOn(std::string_view key, const Level* level, const LevelTable* table);  // either may be absent
  static bool IsOn(std::string_view key, const Level* level);                          // with the table being played
  static bool IsOnFor(std::string_view key, const Component* context);                 // of the level that it stands in
};

}  // namespace Doduva
