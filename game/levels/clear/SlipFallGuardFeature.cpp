/*
 * Finds the level above a person and asks for both the feature and a fall-out line with the guard;
 * nobody, or somebody outside a level, has none.
 */
#include "game/levels/clear/SlipFallGuardFeature.h"

#include "game/levels/Level.h"
#include "game/levels/clear/FallOutNeutralizer.h"

namespace Doduva {

bool SlipFallGuardFeature::IsActiveFor(const Component* person) {
  const Level* level = person ? person->Owner().InParents<Level>(Search::IncludeInactive) : nullptr;
  return level && ShouldGuard(ResolveOn(person), LevelHasGuardLine(*level));
}

bool SlipFallGuardFeature::LevelHasGuardLine(const Level& level) {
  const auto lines = level.Owner().AllInChildren<FallOutNeutralizer>();
  // One line that is active and has the guard is enough.
  return std::any_of(lines.begin(), lines.end(),
                     [](const FallOutNeutralizer* line) { return line->IsActiveAndEnabled() && line->slipFallGuard; });
}

}  // namespace Doduva
