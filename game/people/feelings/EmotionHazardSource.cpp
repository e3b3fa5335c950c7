/*
 * Keeps a frightening object on the perception hub's list while its component is enabled, and
 * tells the hub the place of its burst, once.
 */
#include "game/people/feelings/EmotionHazardSource.h"

#include "game/people/feelings/EmotionPerceptionHub.h"

namespace Doduva::Emotion {

COMPONENT(EmotionHazardSource);

void EmotionHazardSource::ConfigureThreat(float idle, float whenFused) {
  idleThreat = idle;
  fusedThreat = whenFused;
}

void EmotionHazardSource::OnEnable() { EmotionPerceptionHub::RegisterHazard(this); }
void EmotionHazardSource::OnDisable() { EmotionPerceptionHub::UnregisterHazard(this); }

void EmotionHazardSource::MarkExploded() {
  // The flag is set before the hub is told, so a call that comes back here on the way finds
  // nothing left to do.
  if (exploded_) return;
  exploded_ = true;
  EmotionPerceptionHub::NotifyHazardBurst(Position());
}

}  // namespace Doduva::Emotion
