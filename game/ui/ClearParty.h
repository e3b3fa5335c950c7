// What goes off when a level is cleared. It stands beside the panel's animator, whose clip tells it when: "Cheer",
// "Confetti" from both sides of the picture, and "Stars" over everybody who is bound.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "engine/animation/Animator.h"
#include "engine/sound/Sound.h"
#include "game/Names.h"

namespace Doduva {

class ClearParty : public Component, public IClipSignReceiver {
 public:
  std::vector<std::shared_ptr<AudioClip>> cheers;  // one of them
  float confettiHeight = 0.45f;                    // share of the screen's height where it is shot
  float confettiDepth = 5;                         // m before the viewer
  FIELDS(cheers, confettiHeight, confettiDepth)

  void OnClipSign(std::string_view name) override;

 private:
  void Cheer();
  void ShootConfetti();
  void ScatterStars();
};

}  // namespace Doduva
