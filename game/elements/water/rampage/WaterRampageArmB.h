// A water rampage in beats: people spin on puddles like tops and are blasted away once by the jet; whoever spouts it
// dashes, brakes, hops and turns about as it comes.
#pragma once

#include <memory>
#include <optional>

#include "game/Names.h"
#include "game/elements/water/rampage/IWaterRampageArm.h"

namespace Doduva::Bola {

class WaterRampageArmBProfile;

class WaterRampageArmB : public IWaterRampageArm {
 public:
  using Profile = WaterRampageArmBProfile;
  enum class Beat : int { Dash = 0, Brake = 1, Hop = 2, Reverse = 3 };
  static constexpr int BeatCount = 4, MaxSameBeatRun = 2;

  explicit WaterRampageArmB(std::shared_ptr<const Profile> profile);  // null: the usual one

  void OnTrip(const WaterRampageTripContext& trip) override;
  void OnJetHit(const WaterRampageJetHitContext& hit) override;
  void ApplyBoundRecoil(const WaterRampageBoundContext& bearer) override;

  // ---- Rules by themselves
  static float TripSpinRadPerSec(float uSpeed, float uSign, const Profile& profile);  // by two numbers in 0..1
  static Vec3 BlastVelocity(Vec3 jetDir, const Profile& profile);
  static float BeatThrustSpeed(Beat beat, const Profile& profile, float jetThrustSpeed);  // m/s
  static float BeatSpinScale(Beat beat, const Profile& profile);
  static Beat PickBeat(double u, Beat previous, int runLength);  // by a number in 0..1

  class BeatSequencer {
   public:
    void Advance(float elapsed, const Profile& profile, RandomStream& rng);
    Beat Current() const { return current_; }
    float Sign() const { return sign_; }  // ±1: which way round they turn and travel

   private:
    Beat current_ = Beat::Dash;
    int runLength_ = 0;         // how often in a row
    std::optional<float> end_;  // s of the jet
    float sign_ = 1;
  };

 private:
  std::shared_ptr<const Profile> profile_;
  BeatSequencer beats_;
};

}  // namespace Doduva::Bola
