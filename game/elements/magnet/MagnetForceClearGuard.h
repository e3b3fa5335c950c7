// Clears a level some time after its first magnet, whoever may still hang somewhere on the way there: but not in the
// middle of what else holds it open, a whale's meal for instance, nor while somebody hides or stands there whom the
// player has yet to bind. It is the level's, and so outlives the bola.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {

class IBindable;

class MagnetForceClearGuard : public Component {
 public:
  static constexpr bool Single = true;

  void Arm(float seconds);  // of game time; once, and never for 0
  bool Armed() const { return armed_; }
  bool ForcedClear() const { return forcedClear_; }

 private:
  using Targets = std::vector<Ref<IBindable>>;

  bool IsAnybodyLeft(const Targets& targets) const;
  Routine ClearAfter(float seconds);

  bool armed_ = false, forcedClear_ = false;
};

}  // namespace Doduva::Bola
