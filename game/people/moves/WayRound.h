// Who walks steps on nobody who lies, into nobody who stands and into no ice, but goes round.
#pragma once

#include <vector>

#include "engine/core/Object.h"
#include "game/Names.h"

namespace Engine {
class Collider;
}

namespace Doduva::ActiveRagdoll {

class RagdollWalker;

class WayRound {
 public:
  // The direction nearest to the wanted one in which there is room. Both are unit and level; zero: there is none.
  Vec3 Find(const RagdollWalker& walker, Vec3 from, Vec3 direction);

 private:
  struct Obstacle {
    Vec3 feet, head;  // of somebody who is in the way, on the level
    float room;       // m to keep from there
  };

  void FindObstacles(const RagdollWalker& walker, Vec3 from);
  float RoomAt(Vec3 place) const;

  std::vector<Obstacle> obstacles_;
  std::vector<const Collider*> ice_;
  float side_ = 1;  // on which it passes: 1 right, −1 left; kept until the way is free again
};

}  // namespace Doduva::ActiveRagdoll
