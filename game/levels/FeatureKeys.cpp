/*
 * Answers whether a feature key is on: either the level or the table is enough, and a null one
 * counts as a no. The shorter overloads fill in the current table and the level around a
 * component.
 */
#include "game/levels/FeatureKeys.h"

#include "game/flow/Main.h"
#include "game/levels/Level.h"
#include "game/levels/LevelTable.h"

namespace Doduva {

bool FeatureKeys::IsOn(std::string_view key, const Level* level, const LevelTable* table) {
  return (level && level->IsFeatureOn(key)) || (table && table->HasFeatureKey(key));
}

bool FeatureKeys::IsOn(std::string_view key, const Level* level) { return IsOn(key, level, Main::CurrentLevelTable()); }

bool FeatureKeys::IsOnFor(std::string_view key, const Component* context) {
  return IsOn(key, context ? context->Owner().InParents<Level>(Search::IncludeInactive) : nullptr);
}

}  // namespace Doduva
