/*
 * Gives whoever turns composed a single glance at a recent threat on entering, and asks for
 * nothing further.
 */
#include "game/people/feelings/ComposedBehaviour.h"

#include "game/people/feelings/EnemyEmotionController.h"

namespace Doduva::Emotion {

COMPONENT(ComposedBehaviour);

void ComposedBehaviour::Enter(EnemyEmotionController& owner) {
  composed_ = true;
  if (owner.HasRecentThreat()) owner.RequestGlance(owner.LastThreatLookPoint(), glanceSeconds, 0);
}

}  // namespace Doduva::Emotion
