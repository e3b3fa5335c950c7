// Marks invisible scenery off which a flying bola bounces all the same.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {

class BolaEnvSurfaceProxy : public Component {
 public:
  static constexpr bool Single = true;
};

}  // namespace Doduva::Bola
