/*
 * Passes on Main's answer to whether an advert is playing.
 */
#include "game/flow/AdPauseGate.h"

#include "game/flow/Main.h"

namespace Doduva {

bool AdPauseGate::Active() { return Main::AdPlaying(); }

}  // namespace Doduva
