// Which throws of a level are special.
#pragma once

#include "engine/core/Assets.h"
#include "game/Names.h"

namespace Doduva::Bola {

class BolaElementGrantPolicy : public Asset {};

}  // namespace Doduva::Bola
