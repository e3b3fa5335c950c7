/*
 * Shows a rewarded advert if one is ready and none is playing, then reports a single outcome
 * through the callback.
 */
#include "game/elements/ammo/BolaAmmoRewardFlow.h"

#include "game/flow/Main.h"
#include "game/services/SystemService.h"

namespace Doduva::Bola {

bool BolaAmmoRewardFlow::IsAvailable(bool devBypass) {
  const auto* service = Main::SystemService();
  return service && (devBypass || service->RewardedReady());
}

Routine BolaAmmoRewardFlow::CoRequestRefill(bool devBypass, std::function<void(BolaAmmoRewardOutcome)> finished) {
  const Ref<Pelko::HyperCasual::SystemService> service = Main::SystemService();
  const bool isShown = service && service->RewardedReady() && !service->AdPlaying();
  if (isShown) co_await service->CoShowRewarded();
  // Read before the next advert is requested. Without isShown, a reward left from an earlier
  // advert would pay again.
  const bool isPaid = isShown && service && service->LastRewardedReceived();  // by this advert, not by the last one
  if (service) service->LoadRewarded();
  // With the bypass a ready advert still plays, but closing it early is paid as well.
  finished(BolaAmmoRewardMath::Decide(isPaid, isShown, devBypass && service));
}

}  // namespace Doduva::Bola
