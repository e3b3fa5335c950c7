// Puddles of missed bolas begin where the rope first touches the floor, and spread there by themselves.
#pragma once

#include "game/Names.h"
#include "game/levels/FeatureKeys.h"

namespace Doduva::Bola {

class BolaElementDefinition;
class PuddleSurface;

class WaterPuddleSpreadFeature : public Feature<LevelFeatureKeys::WaterPuddleSpread> {
 public:
  // The template's, of what the element leaves on the ground; null when that is no puddle.
  static const PuddleSurface* ResolvePuddle(const BolaElementDefinition* element);
};

}  // namespace Doduva::Bola
