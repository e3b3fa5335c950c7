// Two feature keys of which a level wants one at most: variants A and B of the same thing.
//   class JetClearNoWait : public ExclusiveKeys<LevelFeatureKeys::JetClearNoWaitA, LevelFeatureKeys::JetClearNoWaitB>
//   switch (JetClearNoWait::ResolveArm(this)) …
#pragma once

#include <string_view>

#include "game/Names.h"

namespace Engine {
class Component;
}

namespace Doduva {

class Level;
class LevelTable;

enum class FeatureArm : int { None = 0, A = 1, B = 2 };

// The one that the level itself names, whatever its table says. Else A when both are on, with a warning.
FeatureArm ResolveFeatureArm(std::string_view keyA, std::string_view keyB, const Level* level, const LevelTable* table);
FeatureArm ResolveFeatureArm(std::string_view keyA, std::string_view keyB, const Component* context);

template <const std::string_view& KeyA, const std::string_view& KeyB>
class ExclusiveKeys {
 public:
  static FeatureArm ResolveArm(const Level* level, const LevelTable* table) {
    return ResolveFeatureArm(KeyA, KeyB, level, table);
  }
  static FeatureArm ResolveArm(const Component* context) {  // of the level that it stands in
    return ResolveFeatureArm(KeyA, KeyB, context);
  }
};

}  // namespace Doduva
