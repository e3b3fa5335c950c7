// When somebody who lies on the ground is out of play.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class DownedForfeitMath {
 public:
  struct State {  // of one person
    bool observed = false;
    bool startedDown = false;  // lay there from the first and hasn't stood up yet
    float downSeconds = 0;
    bool forfeited = false;
  };

  static bool IsDown(Vec3 bodyAxis, float tiltDeg);  // leans so far from upright; never for a zero axis
  static float ResolveSeconds(bool cannotRecover, float downSeconds, float noRecoverSeconds) {
    return cannotRecover ? noRecoverSeconds : downSeconds;
  }
  // True: out now. Hold stops the clock without setting it back; negative seconds: never out.
  static bool Step(State& state, bool down, bool hold, float seconds, float secondsUntilOut);
};

}  // namespace Doduva::Bola
