// When somebody who left the screen, fell or went far away is out of play.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class BolaConfig;

class OffscreenForfeitMath {
 public:
  struct Params {  // a rule whose seconds are 0 never holds
    float offscreenSeconds = 3;
    float margin = 0.1f;     // share of the screen beyond its edges that counts as seen
    float fallDepth = 30;    // m below the camera
    float fallSeconds = 1;
    float farDistance = 30;  // m from the camera; 0: never too far
    float farSeconds = 2;
    static Params Of(const BolaConfig* config);
  };
  struct State {  // of one target
    bool everSeen = false;  // before that nobody has left the screen
    float offscreenSeconds = 0, fallSeconds = 0, farSeconds = 0;
    bool forfeited = false;
  };

  static bool IsOnScreen(Vec3 viewport, float margin);
  static bool IsFallen(float height, float cameraHeight, float fallDepth) { return fallDepth > 0 && height < cameraHeight - fallDepth; }
  static bool IsFar(float distance, float farDistance) { return farDistance > 0 && distance > farDistance; }
  static bool ShouldComplete(int bound, int forfeited, int required) { return required > 0 && bound + forfeited >= required; }
  static bool Step(State& state, bool onScreen, bool fallen, bool far, float seconds, const Params& params);  // true: out now
};

}  // namespace Doduva::Bola
