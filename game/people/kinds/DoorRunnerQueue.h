// People who wait behind a door until the first of them is caught outside. Then they all run out, one after another.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::ActiveRagdoll {
class RagdollWalker;
}
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva::Levels {

class DoorRunnerQueue : public Component {
 public:
  std::vector<Ref<ActiveRagdoll::RagdollWalker>> runners;  // in this order; the first runs already, the others stand
  float releaseDelay = 0.2f;                               // s from when he is bound or out of play
  float burstInterval = 0.3f;                              // s from one to the next: the door is narrow
  FIELDS(runners, releaseDelay, burstInterval)

  int ReleasedCount() const { return static_cast<int>(std::min(released_, runners.size())); }

  void OnStart() override;
  void OnFrame() override;

 private:
  Ref<Bola::RagdollBindable> first_;  // until he is caught or out of play
  std::size_t released_ = 1;
  float nextAt_ = -1;  // s; negative: not yet
};

}  // namespace Doduva::Levels
