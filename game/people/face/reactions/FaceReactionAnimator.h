// What the eyes of somebody do while it screams: they spin, or they bulge and blink.
#pragma once

#include <array>

#include "engine/core/Object.h"
#include "game/Names.h"
#include "game/people/face/reactions/FaceReactionAnimation.h"

namespace Doduva {

class Face;

class FaceReactionAnimator {
 public:
  void Play(Face& face, const FaceReactionAnimation& animation, float seconds);  // nothing of kind None
  void Tick();                                                                   // every late frame, until it is over
  void Stop();  // leaves the eyes as the expression has them
  bool IsPlaying() const { return playing_; }

 private:
  void Spin(int side) const;
  void BulgeAndBlink(int side) const;

  Ref<Face> face_;
  FaceReactionAnimation animation_;
  bool playing_ = false;
  float elapsed_ = 0, duration_ = 0;  // s
  float leftSpinSign_ = 1;            // the right eye turns the other way
  std::array<Vec3, 2> irisScales_{};  // before it began
};

}  // namespace Doduva
