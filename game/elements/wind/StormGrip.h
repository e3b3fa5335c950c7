// Holds on to something so firmly that no tornado carries them off: they flutter in it like washing until it is over.
// A rope gets them down. Who only ducks before a tornado has one that isn't firm: it holds as long as they are far from
// it.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva::Bola {

class StormGrip : public Component {
 public:
  using Companions = With<ActiveRagdoll::RagdollWalker>;
  static constexpr bool Single = true;

  bool firm = true;
  FIELDS(firm)

  void OnSwept();  // by a tornado, each time it looks for victims
  bool IsFluttering() const { return remaining_ > 0; }

  void OnFrame() override;

 private:
  float remaining_ = 0;  // s
};

}  // namespace Doduva::Bola
