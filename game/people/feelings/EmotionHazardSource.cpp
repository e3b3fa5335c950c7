#include "game/people/feelings/EmotionHazardSource.h"

#include "game/elements/fire/IIgnitionExplosionSource.h"
#include "game/people/feelings/EmotionPerceptionHub.h"

namespace Doduva::Emotion {

COMPONENT(EmotionHazardSource);

void EmotionHazardSource::ConfigureThreat(float idle, float whenFused) {
  idleThreat = idle;
  fusedThreat = whenFused;
}

void EmotionHazardSource::OnEnable() {
  if (auto* explosive = Owner().Get<Bola::IIgnitionExplosionSource>())
    explosive->Exploded().Add(this, &EmotionHazardSource::MarkExploded);
  EmotionPerceptionHub::RegisterHazard(this);
}

void EmotionHazardSource::OnDisable() {
  if (auto* explosive = Owner().Get<Bola::IIgnitionExplosionSource>()) explosive->Exploded().Remove(this);
  EmotionPerceptionHub::UnregisterHazard(this);
}

void EmotionHazardSource::MarkExploded() {
  if (exploded_) return;
  exploded_ = true;
  EmotionPerceptionHub::NotifyHazardBurst(Position());
}

}  // namespace Doduva::Emotion
