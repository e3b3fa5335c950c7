// When the hub shows adverts and asks for a review.
#include "game/services/NoConnectionWindow.h"
#include "game/services/StoreReview.h"
#include "game/services/SystemService.h"
#include "game/services/adverts/AdService.h"
#include "game/services/analytics/Analytics.h"
#include "game/services/analytics/AttributionWrapper.h"
#include "game/services/sound/ISoundManager.h"

namespace Pelko::HyperCasual {

// Runs adverts as routines for the caller to await, and forwards the smaller requests to the
// advert service when there is one. CoTryShowInterstitial goes through the connection window, the
// review and the interval test in that order, and leaves its outcome in lastInterstitialShown_, to
// be read once it has ended. Both kinds of advert hold a SoundSilence, whose objects share a
// count, a saved volume and a fade time in the hub.
constexpr float FadeTime = 0.5f;  // s

// Silence while an advert is shown. It ends with the routine that shows it, however that ends, and brings back the
// volume from before the first fade.
class SystemService::SoundSilence {
 public:
  explicit SoundSilence(SystemService& system) : system_(&system) {
    ISoundManager* sound = system.soundManager.get();
    if (!sound) return;
    sound->StopAllSe();
    // Only the first of overlapping silences notes the volume, and only when no fade back is under
    // way. An advert 0.2 s after the last one would otherwise note a half-raised volume and return
    // to that.
    if (system.soundSilences_++ == 0 && system.fadeBackTime_ <= 0) system.volumeBeforeAdvert_ = sound->MasterVolume();
    sound->FadeMasterVolume(sound->SilenceThresholdDb(), FadeTime);
    begun_ = true;
  }
  ~SoundSilence() {
    // Without a sound manager the constructor raised no count, so begun_ keeps it from being
    // lowered here. Of two silences, the first to end takes the count from 2 to 1 and leaves the
    // sound down.
    if (!begun_ || !system_ || --system_->soundSilences_ > 0 || !system_->soundManager) return;
    system_->soundManager->FadeMasterVolume(system_->volumeBeforeAdvert_, FadeTime);
    system_->fadeBackTime_ = FadeTime;
  }
  SoundSilence(const SoundSilence&) = delete;
  SoundSilence& operator=(const SoundSilence&) = delete;

 private:
  Ref<SystemService> system_;
  bool begun_ = false;
};

Routine SystemService::CoTryShowInterstitial(float interval, std::string placement) {
  // Cleared before any early return, so that an earlier advert's success isn't taken for this
  // call's.
  lastInterstitialShown_ = false;
  if (!saveData_) co_return;
  if (noConnectionWindow_) co_await noConnectionWindow_->CoTryShow();

  if (!saveData_->reviewRequested && saveData_->totalPlayTime >= reviewRequestTimeInSeconds) {
    Log::Info(fmt::format("StoreReview: {} >= {}", saveData_->totalPlayTime, reviewRequestTimeInSeconds));
    co_await StoreReview::CoRequestReview();
    analytics_->AddEvent("pk_store_review");
    // Set and saved only after the dialog's routine has ended. This path leaves interstitialTimer_
    // as it is, so the review doesn't use up the advert's turn.
    saveData_->reviewRequested = true;
    Save();
    co_return;
  }

  if (interstitialTimer_ < interval || !adService) co_return;
  {
    // The inner block ends the silence as soon as the advert is over, before its result is looked
    // at.
    const SoundSilence silence(*this);
    co_await adService->CoShowInterstitial(std::move(placement));
  }
  // The service is tested again because it may have gone during the wait. An advert that wasn't
  // shown keeps the timer, so the next call may try at once.
  if (!adService || !adService->LastAdShown()) co_return;
  lastInterstitialShown_ = true;
  interstitialTimer_ = 0;
}

Routine SystemService::CoShowRewarded() {
  if (!adService) co_return;
  const SoundSilence silence(*this);
  co_await adService->CoShowRewarded();
}

bool SystemService::RewardedReady() const { return adService && adService->RewardedReady(); }
bool SystemService::LastRewardedReceived() const { return adService && adService->LastRewardedReceived(); }
bool SystemService::InterstitialReady() const { return adService && adService->InterstitialReady(); }
bool SystemService::AdPlaying() const { return adService && adService->Playing(); }

void SystemService::LoadRewarded() {
  if (adService) adService->LoadRewarded();
}
void SystemService::HideBanner() {
  if (adService) adService->HideBanner();
}
void SystemService::ShowMediationDebugger() {
  if (adService) adService->ShowMediationDebugger();
}
void SystemService::ShowCreativeDebugger() {
  if (adService) adService->ShowCreativeDebugger();
}
void SystemService::CheckAttributionAttStatus() {
  if (attribution) attribution->CheckNewAttStatus();
}
void SystemService::RequestInAppReviewForDebug() { Start(StoreReview::CoRequestReview()); }

void SystemService::SetInterstitialTimerPaused(bool paused) {
  interstitialTimerPaused_ = paused;
  // Pausing also drops the seconds counted so far, so the interval has to be earned afresh.
  if (paused) interstitialTimer_ = 0;
}

void SystemService::InitNoConnectionWindow(int torrelanceSeconds) {
  noConnectionWindow_ = NoConnectionWindow::Instantiate(canvasTransform.get());
  if (noConnectionWindow_) noConnectionWindow_->ManualStart(torrelanceSeconds);
}

}  // namespace Pelko::HyperCasual
