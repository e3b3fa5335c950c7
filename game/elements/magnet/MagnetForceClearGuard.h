// Clears a level some time after its first magnet, whoever may still hang somewhere on the way there. It stands on the
// level, and so outlives the bola.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {

class MagnetForceClearGuard : public Component {
 public:
  static constexpr bool Single = true;

  void Arm(float seconds);  // of game time; once, and never for 0
  bool Armed() const { return armed_; }
  bool ForcedClear() const { return forcedClear_; }

 private:
  void Clear(float seconds);

  bool armed_ = false, forcedClear_ = false;
};

}  // namespace Doduva::Bola
