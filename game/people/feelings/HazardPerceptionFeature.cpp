/*
 * Puts a threat on an object, tells the hub of bursts and harm, and takes the threat away again.
 * Only NotifyHarm asks the level's key itself; for the others the caller has to.
 */
#include "game/people/feelings/HazardPerceptionFeature.h"

#include "game/people/feelings/EmotionHazardSource.h"
#include "game/people/feelings/EmotionPerceptionHub.h"
#include "game/people/feelings/EnemyEmotionController.h"
#include "game/throw/targets/IBindable.h"

namespace Doduva::Emotion {

EmotionHazardSource* HazardPerceptionFeature::Arm(SceneObject* host, Vec3 burstAt) {
  if (!host) return nullptr;
  auto& hazard = host->Add<EmotionHazardSource>();
  hazard.ConfigureThreat(0, 1);
  hazard.fused = true;
  Burst(burstAt);
  return &hazard;
}

void HazardPerceptionFeature::Burst(Vec3 at) { EmotionPerceptionHub::NotifyHazardBurst(at); }

void HazardPerceptionFeature::Disarm(Ref<EmotionHazardSource>& hazard) {
  // The caller's own handle is emptied along with it, so that its test for an armed hazard fails
  // and the next danger arms a new one.
  Destroy(hazard.get());
  hazard = nullptr;
}

void HazardPerceptionFeature::NotifyHarm(const Component* target, Vec3 point) {
  if (!target || !ResolveOn(target)) return;
  if (auto* feelings = target->Owner().Get<EnemyEmotionController>()) feelings->OnSelfHarmed(point);
  if (auto* victim = target->Owner().Get<Bola::IBindable>()) EmotionPerceptionHub::NotifyAllyHarmed(*victim);
}

}  // namespace Doduva::Emotion
