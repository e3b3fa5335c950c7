// Where ConsumedPropUntarget is on, a thing that has gone off is never aimed at again, even if something of it is left.
#pragma once

#include "game/levels/FeatureKeys.h"

namespace Doduva::Bola {

class BindableProp;

class ConsumedPropUntargetFeature : public Feature<LevelFeatureKeys::ConsumedPropUntarget> {
 public:
  static void ExcludeIfOn(const Component& consumed, BindableProp* prop = nullptr);  // none: the one on its own object
};

}  // namespace Doduva::Bola
