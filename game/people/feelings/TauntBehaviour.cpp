/*
 * Runs one taunt for each escape. Enter remembers the escape and the end time and tries to take a
 * dance pose; without one, Tick keeps the eyes on the camera. It ends with the time, with the
 * smugness or when the body can't stand.
 */
#include "game/people/feelings/TauntBehaviour.h"

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "engine/picture/Camera.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/face/choice/FaceUsageContextRelay.h"
#include "game/people/feelings/EnemyEmotionController.h"

namespace Doduva::Emotion {

COMPONENT(TauntBehaviour);

bool TauntBehaviour::CanEnter(const EmotionSnapshot& snapshot) const {
  if (snapshot.kind != EmotionKind::Smug) return false;
  const auto* feelings = Owner().Get<EnemyEmotionController>();
  // An escape is known by its end time, which must be later than the one already danced for.
  return !feelings || tauntedSurvivalAt_ < feelings->JustSurvivedUntil();
}

void TauntBehaviour::Enter(EnemyEmotionController& owner) {
  owner_ = &owner;
  endTime_ = Time::Now() + std::max(tauntSeconds, 0.1f);
  tauntedSurvivalAt_ = owner.JustSurvivedUntil();
  FaceUsageContextRelay::RaiseFrom(&Owner(), FaceUsageContext::EmotionChanged, "taunt");
  dances_ = pose_.Take(owner, PickDancePoseIndex());
}

int TauntBehaviour::PickDancePoseIndex() {
  const int count = static_cast<int>(dancePoseIndices.size());
  if (count == 0) return dancePoseIndex;
  const int drawn = Random::Range(0, count);
  // Goes on from the drawn place to the first pose that isn't the last one: after 7, a draw of 7
  // from {7, 9} gives 9. If no other is listed, the last one is repeated.
  for (int i = 0; i < count; ++i) {
    const int pose = dancePoseIndices[static_cast<std::size_t>((drawn + i) % count)];
    if (pose != lastPickedPoseIndex_) return lastPickedPoseIndex_ = pose;
  }
  return lastPickedPoseIndex_;
}

void TauntBehaviour::Tick(const EmotionSnapshot& /*snapshot*/) {
  // Longer than TickInterval, so that the next request comes before this glance runs out.
  constexpr float glanceSeconds = 0.5f;
  if (const Camera* camera = Camera::Main(); !dances_ && owner_ && camera)
    owner_->RequestGlance(camera->Owner().Position(), glanceSeconds, 0);
}

bool TauntBehaviour::IsDone() const {
  const auto* body = Owner().Get<Bola::RagdollBindable>();
  const bool isDown = body && !body->May().stands;
  return !owner_ || isDown || owner_->CurrentKind() != EmotionKind::Smug || Time::Now() >= endTime_;
}

}  // namespace Doduva::Emotion
