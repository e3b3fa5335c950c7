// Somebody whom the level has shocked stands rooted while the shock lasts, then collapses, lies there and gets up.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {

class RagdollZapCollapse : public Component {
 public:
  static constexpr bool Single = true;
  static constexpr float DefaultDownSeconds = 1.2f;
  static constexpr float MinStunSeconds = 0.05f;

  // A further shock makes it longer and adds its wishes. False when the person stays upright.
  bool Begin(float stunSeconds, float downSeconds, int fieldEventId, bool collapsePreservedGaits, float footKickSpeed,
             bool relaxMusclesOnCollapse, Vec3 lean);
  bool IsStunned() const { return owning_; }
  float RemainingStunSeconds() const { return remaining_; }

  static float ResolveStunSeconds(float fromSurface, float fromElement) {
    return fromSurface > 0 ? fromSurface : std::max(fromElement, 0.0f);
  }
  static float ResolveDownSeconds(float fromSurface, float fromElement) {
    return fromSurface > 0 ? fromSurface : fromElement > 0 ? fromElement : DefaultDownSeconds;
  }
  // Whether the person keeps a special idle motion and stays upright.
  static bool ResolvePreserve(bool preserveIdleMotion, bool gaitAllowsZapCollapse, bool callerOptIn) {
    return preserveIdleMotion && !(gaitAllowsZapCollapse && callerOptIn);
  }

 private:
  bool owning_ = false;
  float remaining_ = 0;  // s of the stun
};

}  // namespace Doduva::Bola
