#include "game/levels/ExclusiveKeys.h"

#include "engine/core/Log.h"
#include "game/levels/FeatureKeys.h"

namespace Doduva {

int ExclusiveKeys::Resolve(std::string_view name, std::string_view keyA, std::string_view keyB, const Level* level,
                           const LevelTable* table) {
  const bool a = FeatureKeys::IsOn(keyA, level, table), b = FeatureKeys::IsOn(keyB, level, table);
  if (a && b) Log::Warning(fmt::format("[{}] キー {} と {} が両方 ON。A を採る（排他のキー）", name, keyA, keyB));
  return a ? 1 : b ? 2 : 0;
}

}  // namespace Doduva
