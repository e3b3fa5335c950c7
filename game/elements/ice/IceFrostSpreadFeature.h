// Frost that missed ice bolas leave begins and spreads as puddles do.
#pragma once

#include "game/Names.h"
#include "game/levels/FeatureKeys.h"

namespace Doduva::Bola {

class BolaElementDefinition;

class IceFrostSpreadFeature : public Feature<LevelFeatureKeys::IceFrostSpread> {
 public:
  static bool IsFrost(const BolaElementDefinition* element);  // one that leaves a slippery patch without water
};

}  // namespace Doduva::Bola
