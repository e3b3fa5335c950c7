// Where the eyes of a bound person look once the scream is over.
#pragma once

#include "game/Names.h"

namespace Doduva {

enum class GazeAfterReaction : int { KeepCurrent = 0, LookAtCamera = 1, LookAtNearestEnemy = 2, RollUpWhites = 3 };

}  // namespace Doduva
