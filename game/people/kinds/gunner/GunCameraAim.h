// Somebody who fires past the player's ears while he waits: in bursts, with a hand that is none too steady. Only his
// bullets turn there.
#pragma once

#include "engine/core/Component.h"
#include "game/people/kinds/gunner/GunFireMath.h"

namespace Doduva::ActiveRagdoll {
class RagdollWalker;
}

namespace Doduva::Bola::Guns {

class GunFireController;
class GunProfile;

class GunCameraAim : public Component {
 public:
  static constexpr bool Single = true;

  void Begin(GunFireController& gun, ActiveRagdoll::RagdollWalker* walker);
  void End();
  int BurstCount() const { return burstCount_; }

  void OnFrame() override;
  void OnDisable() override { End(); }

 private:
  const GunProfile& Profile() const;
  void SetFiring(bool on);
  void HandleShot();
  Vec3 BulletDirection(Vec3 muzzle) const;

  Ref<GunFireController> gun_;  // null: it is over
  Ref<ActiveRagdoll::RagdollWalker> walker_;
  BurstCadence cadence_;
  bool wasFiring_ = false;
  int burstCount_ = 0;
  Vec2 kickDeg_{};  // to the right and up
  Vec3 target_{};   // of this burst
  float seed_ = 0;
};

}  // namespace Doduva::Bola::Guns
