/*
 * Gives an element's whirl profile, or null if there is no element or the feature is off.
 */
#include "game/elements/wind/WindBolaLookFeature.h"

#include "game/elements/BolaElementDefinition.h"
#include "game/elements/wind/BolaWindLookProfile.h"

namespace Doduva::Bola {

std::shared_ptr<BolaWindLookProfile> WindBolaLookFeature::Resolve(const BolaElementDefinition* element, bool featureOn) {
  return element && featureOn ? element->windWhirlLookV2 : nullptr;
}

}  // namespace Doduva::Bola
