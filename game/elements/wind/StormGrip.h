// Keeps a person from being carried off by a tornado. Who holds on to something flutters in it like washing until it is
// over, and only a rope gets him down; who has nothing to hold on to ducks, and is safe as long as it keeps away.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva::Bola {

class StormGrip : public Component {
 public:
  using Companions = With<ActiveRagdoll::RagdollWalker>;
  static constexpr bool Single = true;

  bool firm = true;  // holds on to something
  FIELDS(firm)

  void OnSwept();  // by a tornado, each time it looks for victims
  bool IsInStorm() const { return remaining_ > 0; }

  void OnFrame() override;

 private:
  float remaining_ = 0;  // s
};

}  // namespace Doduva::Bola
