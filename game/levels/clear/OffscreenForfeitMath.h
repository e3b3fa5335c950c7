// When somebody who left the screen, fell or went far away is out of play.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

struct ForfeitTuning;

class OffscreenForfeitMath {
 public:
  struct State {            // of one target
    bool everSeen = false;  // before that nobody has left the screen
    float offscreenSeconds = 0, fallSeconds = 0, farSeconds = 0;
    bool forfeited = false;
  };

  static bool IsOnScreen(Vec3 viewport, float margin);
  static bool IsFallen(float height, float cameraHeight, float fallDepth) {
    return fallDepth > 0 && height < cameraHeight - fallDepth;
  }
  static bool IsFar(float distance, float farDistance) { return farDistance > 0 && distance > farDistance; }
  static bool ShouldComplete(int bound, int forfeited, int required) {
    return required > 0 && bound + forfeited >= required;
  }
  static bool Step(State& state, bool onScreen, bool fallen, bool far, float seconds,
                   const ForfeitTuning& tuning);  // true: out now
};

}  // namespace Doduva::Bola
