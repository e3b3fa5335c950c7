#include "game/levels/ExclusiveKeys.h"

#include "engine/core/Log.h"
#include "game/flow/Main.h"
#include "game/levels/FeatureKeys.h"
#include "game/levels/Level.h"

namespace Doduva {

FeatureArm ResolveFeatureArm(std::string_view keyA, std::string_view keyB, const Level* level,
                             const LevelTable* table) {
  const bool ownA = level && level->IsFeatureOn(keyA), ownB = level && level->IsFeatureOn(keyB);
  if (ownA != ownB) return ownA ? FeatureArm::A : FeatureArm::B;
  const bool a = FeatureKeys::IsOn(keyA, level, table), b = FeatureKeys::IsOn(keyB, level, table);
  if (a && b) {
    const std::string_view both = keyA.substr(0, keyA.size() - 1);
    Log::Warning(fmt::format("[{}] キー {} と {} が両方 ON。A を採る（排他のキー）", both, keyA, keyB));
  }
  return a ? FeatureArm::A : b ? FeatureArm::B : FeatureArm::None;
}

FeatureArm ResolveFeatureArm(std::string_view keyA, std::string_view keyB, const Component* context) {
  const Level* level = context ? context->Owner().InParents<Level>(Search::IncludeInactive) : nullptr;
  return ResolveFeatureArm(keyA, keyB, level, Main::CurrentLevelTable());
}

}  // namespace Doduva
