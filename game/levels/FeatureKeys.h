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
  static bool IsOn(std::string_view key, const Level* level);                           // with the table being played
  static bool IsOnFor(std::string_view key, const Component* context);  // of the level that it stands in
};

// For a class that is all about one key:
//   class SlipFallGuardFeature : public Feature<LevelFeatureKeys::SlipFallGuard> { … };
//   if (SlipFallGuardFeature::ResolveOn(this)) …
template <const std::string_view& Key>
class Feature {
 public:
  static bool ResolveOn(const Level* level, const LevelTable* table) { return FeatureKeys::IsOn(Key, level, table); }
  static bool ResolveOn(const Component* context) { return FeatureKeys::IsOnFor(Key, context); }
};

}  // namespace Doduva
