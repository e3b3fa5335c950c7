// Those who stand round an aquarium look at whoever was bound last, and at the nearest shark as soon as one leaps.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class SharkLungeBite;

class BystanderGazeDirector : public Component {
 public:
  using Person = Bola::RagdollBindable;

  std::vector<Ref<Person>> watchers;
  std::vector<Ref<Person>> buddies;  // whom they look at once bound; each other when it is empty
  Ref<SharkLungeBite> shark;
  float reactionDelay = 0.2f;  // s
  FIELDS(watchers, buddies, shark, reactionDelay)

  void OnFrame() override;

 private:
  void NoticeBound();
  std::optional<Vec3> NearestShark(Vec3 from) const;  // of those that have left the water

  std::vector<Ref<Person>> seenBound_;  // the last one last
  float boundAt_ = 0;                   // s of game time
};

}  // namespace Doduva
