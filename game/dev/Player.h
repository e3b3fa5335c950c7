// Completes its level when S is pressed. Developers' levels have it, the game's don't.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva {

class Player : public Component {
 public:
  void OnFrame() override;
};

}  // namespace Doduva
