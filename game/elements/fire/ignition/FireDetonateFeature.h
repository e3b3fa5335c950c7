// Where FireDetonate is on, fire sets explosives off at once: no fuse burns, and a bola of fire does it with the bind.
#pragma once

#include "game/levels/FeatureKeys.h"

namespace Doduva::Bola {

class BolaElementDefinition;
class IgniteOnElement;

class FireDetonateFeature : public Feature<LevelFeatureKeys::FireDetonate> {
 public:
  static constexpr float BoundWaitLimitSeconds = 3;  // for the end of a bind; then it goes off as it is

  static bool IsFireBola(const BolaElementDefinition* element);
  static bool IsFireIgnition(const BolaElementDefinition* element) { return !element || IsFireBola(element); }
  // Times are s of the game; below 0: never.
  static bool BoundWaitExpired(float armedAt, float now) {
    return armedAt >= 0 && now - armedAt >= BoundWaitLimitSeconds;
  }
  // A rope that takes longer than that has slipped off.
  static bool IsMidBind(float ropeHitAt, bool isBound, float now) {
    return ropeHitAt >= 0 && !isBound && !BoundWaitExpired(ropeHitAt, now);
  }
  // Somebody who catches fire beside a barrel doesn't set it off; who comes burning, or carries it, does.
  static bool ShouldIgniteFromBurning(bool wasNearLastScan, bool isOwnCarrier) {
    return isOwnCarrier || !wasNearLastScan;
  }

  static IgniteOnElement* AttachIgniterIfOn(Component* host);  // null where the feature is off
};

}  // namespace Doduva::Bola
