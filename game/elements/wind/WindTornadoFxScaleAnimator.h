// Lets an effect grow from nothing, its lights with it.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {

class WindTornadoFxScaleAnimator : public Component {
 public:
  static constexpr bool Single = true;
  static constexpr int Order = 2100;  // after the follower

  void BeginScaleIn(float durationSeconds);
  float Scale01() const { return scale01_; }
  bool Animating() const { return animating_; }

  void OnLateFrame() override;

 private:
  void Apply(float scale01);

  bool animating_ = false;
  float elapsed_ = 0, seconds_ = 0;
  Vec3 baseScale_{1, 1, 1};
  float scale01_ = 1, lightScale01_ = 1;
};

}  // namespace Doduva::Bola
