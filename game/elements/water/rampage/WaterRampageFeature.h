// Whether a level lets water rampage, and how: WaterRampageA follows from forces, WaterRampageB goes in beats. Its jets
// are thin streams that leave puddles and make people faint instead of binding them.
#pragma once

#include <memory>

#include "game/Names.h"
#include "game/elements/water/rampage/IWaterRampageArm.h"
#include "game/levels/ExclusiveKeys.h"
#include "game/levels/LevelFeatureKeys.h"

namespace Doduva::Bola {

class BolaElementDefinition;

class WaterRampageFeature : public ExclusiveKeys<LevelFeatureKeys::WaterRampageA, LevelFeatureKeys::WaterRampageB> {
 public:
  // Null for other elements, and where the level doesn't want it.
  static std::unique_ptr<IWaterRampageArm> CreateFor(const BolaElementDefinition* element, const Component& context);
  static const WaterRampageProfile& ResolveCommon(const BolaElementDefinition& element);

  // Of somebody who has just slipped: they stay down until they are bound, or faint.
  static bool HandlePuddleTrip(RagdollBindable& target, const BolaElementDefinition& element, int eventId,
                               const Component& puddle);
};

}  // namespace Doduva::Bola
