// Somebody who slips in a water rampage's puddle spins on the spot like a top, runs down and falls.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {

class WaterRampageArmBProfile;

class PuddleTripSpin : public Component {
 public:
  static constexpr bool Single = true;

  void Begin(float omega, std::shared_ptr<const WaterRampageArmBProfile> profile);  // rad/s
  float InitialOmega() const { return omega_; }

  static float SpinDownTarget(float omega, float elapsed, float seconds) {
    return seconds > 0 ? omega * (1 - Clamp01(elapsed / seconds)) : 0;
  }

  void OnPhysicsStep() override;

 private:
  std::shared_ptr<const WaterRampageArmBProfile> profile_;
  float omega_ = 0;    // rad/s at first
  float elapsed_ = 0;  // s
};

}  // namespace Doduva::Bola
