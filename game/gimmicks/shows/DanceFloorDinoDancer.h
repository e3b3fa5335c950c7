// A dinosaur that dances: its walk on the spot, and it sways and bounces to it.
#pragma once

#include <string>

#include "engine/animation/Animator.h"
#include "game/Names.h"

namespace Doduva {

class DanceFloorDinoDancer : public Component {
 public:
  static constexpr bool Single = true;

  Ref<Animator> animator;  // the first below it unless set
  std::string walkBoolName = "isWalking";
  float animatorSpeed = 1;
  float yawAmplitudeDeg = 16, yawHz = 0.5f;
  float bounceAmplitude = 0.1f, bounceHz = 1;  // m
  FIELDS(animator, walkBoolName, animatorSpeed, yawAmplitudeDeg, yawHz, bounceAmplitude, bounceHz)

  void OnStart() override;
  void OnFrame() override;

 private:
  Vec3 restPosition_{};
  Quat restRotation_;
};

}  // namespace Doduva
