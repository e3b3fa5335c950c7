// Somebody with a gun who never lets go of the trigger. Bound, he takes off: every shot lifts him, and his whole
// bundle, until he runs out of them and comes down. Tied to a pillar, he goes on firing.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/levels/clear/ILevelCompleteGate.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva::Bola {

class BindCluster;

namespace Guns {
class GunFireController;
class GunProfile;
}  // namespace Guns

class RifleGunner : public Component, public ILevelCompleteGate {
 public:
  using Companions = With<RagdollBindable>;
  static constexpr bool Single = true;

  Ref<Guns::GunFireController> gun;  // the first one below unless set
  bool verboseLog = true;            // tells how he fires, flies and lands
  FIELDS(gun, verboseLog)

  bool IsBurstDone() const { return phase_ >= Phase::Falls; }
  bool IsLanded() const { return phase_ == Phase::Landed; }
  float MaxRisen() const { return maxRisen_; }  // m
  bool IsGateOpen() const override { return phase_ < Phase::Flies || IsLanded() || IsTiedToPillar(); }
  float GateTimeoutSeconds() const override;

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnStart() override;
  void OnFrame() override;
  void OnPhysicsStep() override;

 private:
  enum class Phase { Waits, FiresAway, Flies, Falls, Landed };

  const Guns::GunProfile& Profile() const;
  void PlayFiringClip() const;
  BindCluster* Bundle() const;
  bool IsTiedToPillar() const;
  void OpenFire();
  void TakeOff();
  void EndBurst();
  void Land();
  void HandleShot(Vec3 muzzle, Vec3 forward);
  Vec3 Velocity() const;  // m/s, without the shaking
  void Drive(Vec3 velocity, Vec3 spin = Zero) const;
  bool IsDown(const Rigidbody& hips) const;
  void StayInPicture(Vec3 hips) const;
  int GunnersInBundle() const;
  void Tell(const std::string& what) const;

  Ref<RagdollBindable> person_;
  Phase phase_ = Phase::Waits;
  float firedFor_ = 0, downFor_ = 0;   // s
  float boundAtY_ = 0, maxRisen_ = 0;  // m
  int recoilShots_ = 0;                // that have driven him
  std::optional<Vec3> middle_;         // of the picture, as far away as he was bound
  struct Kick {
    Vec3 velocity;  // m/s, to be taken back
    int stepsLeft;
  };
  std::vector<Kick> kicks_;
};

}  // namespace Doduva::Bola
