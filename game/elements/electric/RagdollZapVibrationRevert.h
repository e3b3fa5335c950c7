// Takes the tremble out of the bones before anything in a physics step looks at them.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {

class RagdollZapVibrationRevert : public Component {
 public:
  static constexpr bool Single = true;
  static constexpr int Order = -1000;
  void OnPhysicsStep() override;
};

}  // namespace Doduva::Bola
