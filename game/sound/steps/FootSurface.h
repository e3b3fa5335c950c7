// What a footstep sounds of.
#pragma once

#include "game/Names.h"

namespace Doduva {

enum class FootSurface : int { Asphalt = 0, Grass = 1, Shoe = 2 };  // shoe: a heel on something hard

}  // namespace Doduva
