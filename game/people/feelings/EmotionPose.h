// Keeps somebody on the spot, in a pose that shows what it feels, and turned to the player. Afterwards the body is as
// it was.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/feelings/IEmotionReactionBehaviour.h"

namespace Doduva::ActiveRagdoll {
class RagdollWalker;
}

namespace Doduva::Emotion {

class EmotionPose {
 public:
  explicit EmotionPose(const Component& behaviour) : behaviour_(behaviour) {}
  // Of its walker's poses; one that it doesn't know leaves it in its stance. False: its body has something else to do.
  bool Take(const EnemyEmotionController& owner, int poseIndex);
  // Somebody bound stays as it stands: who straightens tears the coil.
  void Release(IEmotionReactionBehaviour::End end);

 private:
  const Component& behaviour_;                // in whose name it holds them
  Ref<ActiveRagdoll::RagdollWalker> walker_;  // while it holds one
};

}  // namespace Doduva::Emotion
