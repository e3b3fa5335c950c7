// Real seconds since a bola's hit or bind, for what its look shows from then on; none pass while the game is paused.
#pragma once

#include "game/Names.h"
#include "game/elements/fire/FireRibbonRenderer.h"

namespace Doduva::Bola {

struct LookClock {
  float seconds = -1;  // −1: not begun

  void Tick() {
    seconds = seconds < 0 ? 0 : seconds + FireRibbonRenderer::FlameClockAdvance();
  }  // each frame from then on
};

}  // namespace Doduva::Bola
