// A water rampage that follows from forces: people somersault on puddles as on a banana peel and are shoved along by
// the jet; whoever spouts it is thrown about by the head, in strong and weak pulses.
#pragma once

#include <memory>
#include <optional>

#include "game/Names.h"
#include "game/elements/water/rampage/IWaterRampageArm.h"

namespace Doduva::Bola {

class WaterRampageArmAProfile;

class WaterRampageArmA : public IWaterRampageArm {
 public:
  using Profile = WaterRampageArmAProfile;

  explicit WaterRampageArmA(std::shared_ptr<const Profile> profile);  // null: the usual one

  void OnTrip(const WaterRampageTripContext& trip) override;
  void OnJetHit(const WaterRampageJetHitContext& hit) override;
  void ApplyBoundRecoil(const WaterRampageBoundContext& bearer) override;

  // ---- Rules by themselves; m/s² unless a remark says otherwise
  static Vec3 BackflipOmega(Vec3 forward, float speed);                        // rad/s
  static Vec3 TripLinearDelta(Vec3 comVelocity, float carryOver, float lift);  // m/s
  static float PushAccel(float distance, float range, const Profile& profile);
  static Vec3 CapHorizontal(Vec3 accel, Vec3 velocity, float maxSpeed);  // no faster along its way
  static Vec3 LeashAccel(Vec3 position, Vec3 basePos, Vec3 velocity, const Profile& profile);

  class PulseTrain {
   public:
    void Advance(float elapsed, const Profile& profile, RandomStream& rng);
    bool IsStrong() const { return strong_; }
    int PulsesEntered() const { return entered_; }

   private:
    bool strong_ = false;       // the first one is
    std::optional<float> end_;  // s of the jet
    int entered_ = 0;
  };

 private:
  std::shared_ptr<const Profile> profile_;
  PulseTrain pulses_;
};

}  // namespace Doduva::Bola
