// Tells an animal's Animator how fast it moves over the ground, as its parameter "speed" in m/s. A clip whose time is
// the way, in metres, and whose rate is that parameter then sets each foot down where it stays.
#pragma once

#include "engine/animation/Animator.h"
#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva {

class GroundPace : public Component {
 public:
  static constexpr bool Single = true;
  static constexpr int Order = 10;  // whoever moves it has done so

  void OnStart() override;
  void OnPhysicsStep() override;

 private:
  Ref<Animator> animator_;
  Vec3 last_{};      // where it was a step ago
  float speed_ = 0;  // m/s, evened out over some steps
};

}  // namespace Doduva
