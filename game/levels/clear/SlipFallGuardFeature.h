// Whether whoever slips off a narrow footing high above the ground is put back there instead of getting up in the air.
// A level has it with a fall-out line that is made for it, and its feature key.
#pragma once

#include "game/levels/FeatureKeys.h"

namespace Doduva {

class SlipFallGuardFeature : public Feature<LevelFeatureKeys::SlipFallGuard> {
 public:
  static bool IsActiveFor(const Component* person);
  static bool ShouldGuard(bool featureOn, bool levelHasGuardLine) { return featureOn && levelHasGuardLine; }
  static bool LevelHasGuardLine(const Level& level);
};

}  // namespace Doduva
