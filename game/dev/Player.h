// Completes its level when S is pressed. For developers: it sleeps in release builds.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva {

class Player : public Component {
 public:
  void OnFrame() override;
};

}  // namespace Doduva
