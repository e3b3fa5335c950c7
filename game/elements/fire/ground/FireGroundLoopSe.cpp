/*
 * Keeps one sound loop going for all ground fires by counting who holds a share. TryAcquire starts
 * the loop if none plays, and the Release that brings the count to 0 fades it out, so each true
 * result needs exactly one Release.
 */
#include "game/elements/fire/ground/FireGroundLoopSe.h"

#include "engine/core/PerRun.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/fire/BurnTuning.h"
#include "game/levels/FeatureKeys.h"
#include "game/sound/SeManager.h"

namespace Doduva::Bola {

namespace {
struct Share {
  int users = 0;
  int loop = 0;           // 0: none is heard
  float fadeSeconds = 1;  // of the element that came last
};
PerRun<Share> share;
}  // namespace

int FireGroundLoopSe::UserCount() { return share->users; }

bool FireGroundLoopSe::TryAcquire(const BolaElementDefinition* element, const Component& fire) {
  if (!element || !element->burn.fireGroundLoopSe) return false;
  if (!FeatureKeys::IsOnFor(LevelFeatureKeys::FireGroundLoopSe, &fire)) return false;
  ++share->users;
  share->fadeSeconds = element->burn.fireGroundLoopSeFadeOutSeconds;
  // All voices may have been busy when the first one was lit.
  if (share->loop == 0)
    share->loop =
        SeManager::Instance().PlayLoop(element->burn.fireGroundLoopSe, Clamp01(element->burn.fireGroundLoopSeVolume));
  return true;
}

void FireGroundLoopSe::Release(const BolaElementDefinition* element) {
  // Of three users, the first two releases only count down to 2 and 1; with none left a release
  // does nothing.
  if (share->users < 1 || --share->users > 0) return;
  // Without an element, the last acquirer's fade is used.
  const float fade = element ? element->burn.fireGroundLoopSeFadeOutSeconds : share->fadeSeconds;
  SeManager::Instance().StopLoopFade(std::exchange(share->loop, 0), fade);
}

}  // namespace Doduva::Bola
