// A refill of shots for a rewarded advert: asks for the advert and tells how it went.
#pragma once

#include <functional>

#include "engine/core/Routine.h"
#include "game/Names.h"

namespace Doduva::Bola {

enum class BolaAmmoRewardOutcome : int {
  Granted = 0,
  Cancelled = 1,   // the advert was closed before it paid
  Unavailable = 2  // there was none
};

class BolaAmmoRewardMath {
 public:
  static BolaAmmoRewardOutcome Decide(bool received, bool adShown, bool devBypass) {
    if (received || devBypass) return BolaAmmoRewardOutcome::Granted;
    return adShown ? BolaAmmoRewardOutcome::Cancelled : BolaAmmoRewardOutcome::Unavailable;
  }
};

class BolaAmmoRewardFlow {
 public:
  // The bypass pays without an advert, too: for developers.
  static bool IsAvailable(bool devBypass);
  static Routine CoRequestRefill(bool devBypass, std::function<void(BolaAmmoRewardOutcome)> finished);
};

}  // namespace Doduva::Bola
