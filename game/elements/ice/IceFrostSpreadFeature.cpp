/*
 * Tells by an element's kind, field prefab and puddle whether it leaves frost; an element or a
 * prefab that is null counts as none.
 */
#include "game/elements/ice/IceFrostSpreadFeature.h"

#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ground/SlipperyPatch.h"
#include "game/elements/water/puddles/WaterPuddleSpreadFeature.h"

namespace Doduva::Bola {

bool IceFrostSpreadFeature::IsFrost(const BolaElementDefinition* element) {
  return element && element->kind == BolaElementKind::Ice && element->fieldPrefab &&
         element->fieldPrefab->Get<SlipperyPatch>() && !WaterPuddleSpreadFeature::ResolvePuddle(element);
}

}  // namespace Doduva::Bola
