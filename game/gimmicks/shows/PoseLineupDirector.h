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
  using Walker = Ref<ActiveRagdoll::RagdollWalker>;
  static constexpr bool Single = true;

  std::vector<Walker> walkers;
  ActiveRagdoll::PoseIndex poseFirstIndex = "ShowSwallow";
  int poseCount = 7;  // from that one on
  float applyDelaySeconds = 0.25f;
  FIELDS(walkers, poseFirstIndex, poseCount, applyDelaySeconds)

  // So many of the numbers first, first + 1, …, in any order; fewer when there aren't as many.
  static std::vector<int> BuildShuffledIndices(int first, int count, int take, RandomStream& random);

  // Deals each of them a pose of his own; −1 for whoever doesn't know it, with a warning of that director.
  static std::vector<int> Deal(const Component& director, const std::vector<Walker>& walkers, int first, int count);

  void OnStart() override;

 private:
  void Pose() const;
};

}  // namespace Doduva
