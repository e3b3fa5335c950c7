// Stays cool: a short look at the danger, and on it goes. Whoever is that composed neither runs, cowers nor dances.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/feelings/IEmotionReactionBehaviour.h"

namespace Doduva::Emotion {

class ComposedBehaviour : public Component, public IEmotionReactionBehaviour {
 public:
  float glanceSeconds = 0.45f;  // longer looks worried
  FIELDS(glanceSeconds)

  EmotionBehaviourKind BehaviourKind() const override { return EmotionBehaviourKind::Composed; }
  int Priority() const override { return 30; }
  bool CanEnter(const EmotionSnapshot& snapshot) const override { return snapshot.kind == EmotionKind::Composed; }
  void Enter(EnemyEmotionController& owner) override;
  void Tick(const EmotionSnapshot& snapshot) override { composed_ = snapshot.kind == EmotionKind::Composed; }
  bool IsDone() const override { return !composed_; }
  void Exit(End /*end*/) override { composed_ = false; }

 private:
  bool composed_ = false;
};

}  // namespace Doduva::Emotion
