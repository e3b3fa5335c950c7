// One wild horse that runs down the ranch hands, the nearest first, right through the fence.
#pragma once

#include "game/animals/ranch/RanchStampede.h"

namespace Doduva {

class RanchCharge : public RanchStampede {
 public:
  void Begin(HorseRunner& horse, const Tuning& tuning);
  // Beside the camera, on the horse's side of the picture.
  static Vec3 ExitPoint(const RanchView& view, Vec3 horse, float sideOffset);

  void OnPhysicsStep() override;

 private:
  float NextSpeed(Vec3 way) const;  // m/s
  void BreakFence();

  std::vector<Ref<Rigidbody>> fence_;
  Vec3 exitPoint_{};
};

}  // namespace Doduva
