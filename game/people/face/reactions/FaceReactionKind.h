// Cartoon effects that eyes can play.
#pragma once

#include "game/Names.h"

namespace Doduva {

enum class FaceReactionKind : int { None = 0, SpinEyes = 1, BulgeBlink = 2 };

}  // namespace Doduva
