// Somebody whom the level has shocked stands rooted while the shock lasts, then collapses, lies there and gets up.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/ReactedEvents.h"

namespace Doduva::ActiveRagdoll {
class RagdollWalker;
}

namespace Doduva::Bola {

class RagdollBindable;

class RagdollZapCollapse : public Component {
 public:
  static constexpr bool Single = true;
  static constexpr float DefaultDownSeconds = 1.2f;
  static constexpr float MinStunSeconds = 0.05f;

  // A further shock makes it longer and adds its wishes. One and the same stuns only once, as they tremble only once:
  // whoever stays where it strikes lies the longer. False when the person stays upright.
  bool Begin(float stunSeconds, float downSeconds, int fieldEventId, bool collapsePreservedGaits, float footKickSpeed,
             bool relaxMusclesOnCollapse, Vec3 lean);
  bool IsStunned() const { return owning_; }
  float RemainingStunSeconds() const { return remaining_; }
  float PendingKickSpeed() const { return pending_.kickSpeed; }  // m/s
  bool PendingRelax() const { return pending_.relaxMuscles; }
  Vec3 PendingLeanImpulse() const { return pending_.lean; }  // m/s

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

  void OnCreate() override;
  void OnFrame() override;
  void OnDisable() override { ReleaseOwnership(); }

 private:
  struct Pending {  // what the shocks so far want of the collapse
    float downSeconds = DefaultDownSeconds;
    int eventId = 0;
    bool optIn = false;   // also of those who would keep their idle motion
    float kickSpeed = 0;  // m/s
    bool relaxMuscles = false;
    Vec3 lean{};  // m/s
  };

  void Collapse();
  void ReleaseOwnership();

  Ref<RagdollBindable> bindable_;
  Ref<ActiveRagdoll::RagdollWalker> walker_;
  ReactedEvents reacted_;
  Pending pending_;
  bool owning_ = false;
  float remaining_ = 0;  // s of the stun
};

}  // namespace Doduva::Bola
