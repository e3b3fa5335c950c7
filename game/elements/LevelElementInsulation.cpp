/*
 * Tells whether an element is switched off for the level around a component. The static form
 * climbs to the Level, looks for the insulation beside it and asks that.
 */
#include "game/elements/LevelElementInsulation.h"

#include "game/levels/Level.h"

namespace Doduva {

COMPONENT(LevelElementInsulation);  // waits for a level where an element does nothing

using Bola::BolaElementKind;

bool LevelElementInsulation::IsInsulated(BolaElementKind kind) const {
  const Level* level = Owner().InParents<Level>(Search::IncludeInactive);
  return level && level->envInteractionsEnabled && kind != BolaElementKind::None &&
         std::find(insulatedKinds.begin(), insulatedKinds.end(), kind) != insulatedKinds.end();
}

// A null context, no Level above or no insulation there all mean false.
bool LevelElementInsulation::IsInsulated(const Component* context, BolaElementKind kind) {
  const Level* level = context ? context->Owner().InParents<Level>(Search::IncludeInactive) : nullptr;
  const auto* insulation = level ? level->Owner().Get<LevelElementInsulation>() : nullptr;
  return insulation && insulation->IsInsulated(kind);
}

}  // namespace Doduva
