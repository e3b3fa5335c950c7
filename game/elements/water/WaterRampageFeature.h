// Whether a level lets water rampage, and how: WaterRampageA follows from forces, WaterRampageB goes in beats. Its jets
// are thin streams that leave puddles and make people faint instead of binding them.
#pragma once

#include <memory>

#include "game/Names.h"
#include "game/elements/water/IWaterRampageArm.h"

namespace Engine {
class Component;
}
namespace Doduva {
class Level;
class LevelTable;
}  // namespace Doduva

namespace Doduva::Bola {

class BolaElementDefinition;

enum class WaterRampageArm : int { None = 0, A = 1, B = 2 };

class WaterRampageFeature {
 public:
  static WaterRampageArm ResolveArm(const Level* level, const LevelTable* table);
  // Null for other elements, and where the level doesn't want it.
  static std::unique_ptr<IWaterRampageArm> CreateFor(const BolaElementDefinition* element, const Component& context);
  static const WaterRampageProfile& ResolveCommon(const BolaElementDefinition& element);

  // Of somebody who has just slipped: they stay down until they are bound, or faint.
  static bool HandlePuddleTrip(RagdollBindable& target, const BolaElementDefinition& element, int eventId,
                               const Component& puddle);
};

}  // namespace Doduva::Bola
