/*
 * Finds the puddle component in an element's field template, on inactive objects too; no element,
 * no template or no such component gives null.
 */
#include "game/elements/water/puddles/WaterPuddleSpreadFeature.h"

#include "game/elements/BolaElementDefinition.h"
#include "game/elements/water/puddles/PuddleSurface.h"

namespace Doduva::Bola {

const PuddleSurface* WaterPuddleSpreadFeature::ResolvePuddle(const BolaElementDefinition* element) {
  return element && element->fieldPrefab ? element->fieldPrefab->InChildren<PuddleSurface>(Search::IncludeInactive)
                                         : nullptr;
}

}  // namespace Doduva::Bola
