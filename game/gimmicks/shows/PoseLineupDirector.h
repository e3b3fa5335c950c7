// People who stand in line, each in a showy pose of his own, dealt anew every time. They must have arrived: a
// stopDistance of 99.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/moves/RagdollWalker.h"

namespace Engine {
class RandomStream;
}

namespace Doduva {

class PoseLineupDirector : public Component {
 public:
  static constexpr bool Single = true;

  std::vector<Ref<ActiveRagdoll::RagdollWalker>> walkers;
  ActiveRagdoll::PoseIndex poseFirstIndex = 14;
  int poseCount = 7;  // from that one on
  float applyDelaySeconds = 0.25f;
  FIELDS(walkers, poseFirstIndex, poseCount, applyDelaySeconds)

  // So many of the numbers first, first + 1, …, in any order; fewer when there aren't as many.
  static std::vector<int> BuildShuffledIndices(int first, int count, int take, RandomStream& random);

  void OnStart() override;

 private:
  void Pose() const;
};

}  // namespace Doduva
