// All free horses of the ranch at once: they rear together, then gallop at the camera side by side, each in its own
// lane. People cartwheel out of it, fences and hay bales fly.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "game/animals/ranch/RanchStampede.h"

namespace Doduva {

class RanchHerdHorse;

struct RanchHerd {
  RanchView view;
  std::vector<Ref<RanchHerdHorse>> members;
  std::vector<Ref<Rigidbody>> fence, kicked;  // each thing flies once

  static void Begin(std::span<HorseRunner* const> horses, const std::shared_ptr<const RanchStampedeTuning>& tuning);

  // m from the middle, one a horse: who is further to the left in the picture stays there.
  static std::vector<float> LaneOffsets(std::span<const float> laterals, float spacing);
  // s that a horse waits so that all come to the front at once. Depths in m, speed in m/s.
  static float AlignDelay(float depth, float maxDepth, float speed, float cap);
};

class RanchHerdHorse : public RanchStampede {
 public:
  void Begin(HorseRunner& horse, const Tuning& tuning, const std::shared_ptr<RanchHerd>& herd, float laneOffset,
             float delay);
  float LaneOffset() const { return laneOffset_; }
  float ChargeDelay() const { return chargeDelay_; }

  void OnPhysicsStep() override;

 private:
  Vec3 LanePoint() const;
  void KickThings();
  void KnockPeople();

  std::shared_ptr<RanchHerd> herd_;
  ChaosSpins spins_;
  float laneOffset_ = 0;   // m to the right of the camera
  float chargeDelay_ = 0;  // s
};

}  // namespace Doduva
