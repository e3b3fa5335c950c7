// The look of a bola in a whirl.
#pragma once

#include <memory>

#include "game/Names.h"

namespace Doduva::Bola {

class BolaElementDefinition;
class BolaWindLookProfile;

class WindBolaLookFeature {
 public:
  // featureOn: what WindWhirlVisual answers for the throw.
  static std::shared_ptr<BolaWindLookProfile> Resolve(const BolaElementDefinition* element, bool featureOn);
};

}  // namespace Doduva::Bola
