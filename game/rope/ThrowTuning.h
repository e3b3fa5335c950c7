// Everything about the rope of a throw that is the same in every level.
#pragma once

#include "game/rope/FlightTuning.h"
#include "game/rope/MissedFallTuning.h"
#include "game/rope/RopeTuning.h"
#include "game/rope/SlantTuning.h"
#include "game/rope/WrapTuning.h"

namespace Doduva::Bola::Sim {

struct ThrowTuning : Engine::Records<RopeTuning, FlightTuning, WrapTuning, SlantTuning, MissedFallTuning> {};

}  // namespace Doduva::Bola::Sim
