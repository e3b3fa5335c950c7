// How finely the bodies of people are measured for the wrap. The launcher publishes it with every throw.
#pragma once

#include "game/throw/bundle/WrapFxTuning.h"

namespace Doduva::Bola {

struct WrapFxSettings : WrapFxTuning {
  bool active = false;  // the finer wrap is on; without it the rest has no effect

  WrapFxSettings() { wrapFxLyingMemberAxisDeg = 55; }  // until the first throw
  WrapFxSettings(const WrapFxTuning& tuning, bool isActive) : WrapFxTuning(tuning), active(isActive) {}
};

}  // namespace Doduva::Bola
