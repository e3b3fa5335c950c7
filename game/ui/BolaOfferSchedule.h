// In which order and how often elements are offered after clears.
#pragma once

#include "engine/core/Assets.h"
#include "game/Names.h"

namespace Doduva::Bola {

class BolaOfferSchedule : public Asset {};

}  // namespace Doduva::Bola
