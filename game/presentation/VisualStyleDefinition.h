// The look of a whole level: materials of people and ground, sky, fog and light.
#pragma once

#include "engine/core/Assets.h"
#include "game/Names.h"

namespace Doduva {

class VisualStyleDefinition : public Asset {};

}  // namespace Doduva
