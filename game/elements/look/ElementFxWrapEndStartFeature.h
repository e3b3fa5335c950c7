// Where it is on, a bundle's tornado sets in as soon as the rope is wound up, not only once it is bound.
#pragma once

#include "game/Names.h"
#include "game/levels/FeatureKeys.h"

namespace Doduva::Bola {

class ElementFxWrapEndStartFeature : public Feature<LevelFeatureKeys::ElementFxWrapEndStart> {};

}  // namespace Doduva::Bola
