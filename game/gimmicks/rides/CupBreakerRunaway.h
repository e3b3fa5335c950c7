// Where its key is on, the tea cups have a fuse box in place of their generator. Any special bola that flies through it
// trips it, and the ride runs away.
#pragma once

#include "game/gimmicks/power/BreakerPanel.h"
#include "game/gimmicks/rides/RideElectricBoost.h"
#include "game/levels/FeatureKeys.h"

namespace Doduva {

class CupBreakerRunaway : public Component, public Feature<LevelFeatureKeys::CupBreakerRunaway> {
 public:
  static constexpr bool Single = true;

  Ref<SceneObject> generator, breakerRoot;  // the latter inactive in the level
  Ref<BreakerPanel> breaker;
  Ref<RideElectricBoost> ride;
  FIELDS(generator, breakerRoot, breaker, ride)

  void OnCreate() override;
};

}  // namespace Doduva
