/*
 * Excludes the prop of a consumed component from targeting where the feature is on; without a prop
 * nothing happens.
 */
#include "game/things/explosive/ConsumedPropUntargetFeature.h"

#include "game/things/BindableProp.h"

namespace Doduva::Bola {

void ConsumedPropUntargetFeature::ExcludeIfOn(const Component& consumed, BindableProp* prop) {
  if (!ResolveOn(&consumed)) return;
  if (!prop) prop = consumed.Owner().Get<BindableProp>();
  if (prop) prop->ExcludeFromWrapTargeting();
}

}  // namespace Doduva::Bola
