// Swimmers at the pool party bob about in the water. Those who lean less than half way over are hit as if they stood.
#pragma once

#include "game/levels/FeatureKeys.h"
#include "game/people/kinds/NamedPeople.h"

namespace Doduva::Bola {

class RagdollBindable;

class PoolSwimmerUprightAxisFeature : public Feature<LevelFeatureKeys::PoolSwimmerUprightAxis> {
 public:
  static constexpr NamedPeople Who{"Level_010_PoolParty", "Swimmer_*"};
  static constexpr float UprightBelowTiltDeg = 45;

  static void ApplyIfOn(RagdollBindable& person);
};

}  // namespace Doduva::Bola
