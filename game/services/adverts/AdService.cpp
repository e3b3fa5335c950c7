/*
 * Runs the load and show cycle of the full-screen adverts and puts up the banner. CoStart brings
 * up the platform and subscribes to its events; from then on ManualUpdate, which has to run every
 * frame, counts the timers down, starts loads and polls for finished ones. The show routines wait
 * on playing_, which the platform's events or the emergency button clear, and those events also
 * plan the next load. Both formats share playing_, lastAdShown_ and the click flag, which works
 * because a show request is turned away while another advert is playing.
 */
#include "game/services/adverts/AdService.h"

#include <algorithm>
#include <cctype>

#include "engine/canvas/Canvas.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/sound/Sound.h"
#include "game/services/SystemService.h"
#include "game/services/adverts/AdKeys.h"
#include "game/services/analytics/Analytics.h"
#include "game/services/phone/PhoneSdks.h"

namespace Pelko::HyperCasual {

COMPONENT(AdService);

namespace {
IAdvertSdk& Sdk() { return *PhoneSdks::Current().adverts; }
}  // namespace

// ---- Start ---------------------------------------------------------------------------------------

Routine AdService::CoStart(SystemService& systemService, std::shared_ptr<HyperCasual::Analytics> analytics,
                           std::shared_ptr<const AdKeys> adKeys) {
  systemService_ = &systemService;
  analytics_ = std::move(analytics);
  interstitial_.unitId = adKeys->interstitialAdUnitId;
  rewarded_.unitId = adKeys->rewardedAdUnitId;
  bannerUnitId_ = adKeys->bannerAdUnitId;
  // The rewarded advert stays idle until LoadRewarded asks for it, unlike the interstitial, which
  // is planned as soon as the callbacks are set up.
  rewarded_.timer.SetIdle();
  loadStateCheckTimer_ = checkLoadStateInterval;
  if (emergencyNextButton) emergencyNextButton->Clicked.Add(this, &AdService::OnClickEmergencyNextButton);
  SetEmergencyNextButton(false);

  co_await CoInitializeMediationSdk();
  // ManualUpdate does nothing until this is set, so no load can start before the platform is
  // initialized and the callbacks are in place.
  ready_ = true;
}

Routine AdService::CoInitializeMediationSdk() {
  Sdk().Initialize();
  co_await Until([] { return Sdk().IsInitialized(); });
  SetupMediationCallbacks();
  ProcessMediationConfiguration();
  if (systemService_) systemService_->CheckAttributionAttStatus();
}

void AdService::SetupMediationCallbacks() {
  using Revenue = IAdvertSdk::Revenue;
  IAdvertSdk& sdk = Sdk();
  // A format without an identifier gets no callbacks and no planned load, so its timer never
  // becomes ready and CoShow passes over it.
  if (!bannerUnitId_.empty()) {
    sdk.banner.RevenuePaid.Add(this, [this](const Revenue& revenue) {
      OnRevenuePaid("banner", revenue);
      currentBannerClicked_ = false;
    });
    sdk.banner.Clicked.Add(this, [this] { OnClicked("banner", currentBannerClicked_); });
    sdk.banner.Loaded.Add(this, &AdService::OnFirstBannerLoaded);
    sdk.CreateBanner(bannerUnitId_);
    sdk.SetBannerBackgroundColor(bannerUnitId_, {0.75f, 0.75f, 0.75f, 0.75f});
  }
  if (!interstitial_.unitId.empty()) {
    sdk.interstitial.DisplayFailed.Add(this, &AdService::OnInterstitialDisplayFailed);
    sdk.interstitial.Hidden.Add(this, &AdService::OnInterstitialHidden);
    sdk.interstitial.RevenuePaid.Add(this, [this](const Revenue& revenue) { OnRevenuePaid("interstitial", revenue); });
    sdk.interstitial.LoadFailed.Add(this, [this] { OnLoadFailed(interstitial_); });
    sdk.interstitial.Clicked.Add(this, [this] { OnClicked("interstitial", currentFullScreenAdClicked_); });
    interstitial_.timer.ScheduleAtNextTick();
  }
  if (!rewarded_.unitId.empty()) {
    sdk.rewarded.DisplayFailed.Add(this, &AdService::OnRewardedDisplayFailed);
    sdk.rewarded.Hidden.Add(this, &AdService::OnRewardedHidden);
    sdk.rewarded.RevenuePaid.Add(this, [this](const Revenue& revenue) { OnRevenuePaid("rewarded", revenue); });
    sdk.rewarded.RewardReceived.Add(this, [this] { lastRewardedReceived_ = true; });
    sdk.rewarded.LoadFailed.Add(this, [this] { OnLoadFailed(rewarded_); });
    sdk.rewarded.Clicked.Add(this, [this] { OnClicked("rewarded", currentFullScreenAdClicked_); });
  }
}

void AdService::ProcessMediationConfiguration() {
  std::string country = Sdk().CountryCode();
  std::transform(country.begin(), country.end(), country.begin(),
                 [](unsigned char letter) { return std::toupper(letter); });
  // The code is matched anywhere in the upper-cased text, so "cn" counts too. None of the three
  // spellings contains another, hence three searches.
  isInChina_ = country.find("CN") != country.npos || country.find("CHN") != country.npos ||
               country.find("CHINA") != country.npos;
}

// ---- Loading -------------------------------------------------------------------------------------

void AdService::ManualUpdate() {
  if (!ready_) return;
  const float deltaTime = Time::RealDelta();

  // A rewarded advert that somebody waits for goes first.
  if (rewarded_.timer.IsQueued()) {
    // While a rewarded advert is planned or loading, the interstitial's countdown stands still,
    // also during the rewarded one's waits after failures. An interstitial load that is already
    // under way goes on and is still polled.
    if (rewarded_.timer.Tick(deltaTime)) Load(rewarded_);
  } else if (interstitial_.timer.Tick(deltaTime)) {
    Load(interstitial_);
  }

  loadStateCheckTimer_ -= deltaTime;
  if (loadStateCheckTimer_ <= 0) {
    Poll(rewarded_);
    Poll(interstitial_);
    loadStateCheckTimer_ = checkLoadStateInterval;
  }
  // A request made before the platform is ready is kept in the flag and carried out on the first
  // update after that.
  if (bannerDisableRequested_ && !bannerUnitId_.empty()) {
    Sdk().HideBanner(bannerUnitId_);
    bannerDisableRequested_ = false;
  }
}

void AdService::Load(FullScreen& advert) {
  if (!PhoneSdks::Current().hasConnection()) {
    // Without a connection the count starts over, so Fail always brings it to 1 and the next try
    // comes after 2 s. Being offline therefore never builds up the long waits of real load
    // failures.
    advert.timer.ForgetFailures();
    return OnLoadFailed(advert);
  }
  if (&advert == &rewarded_) Log::Info("LoadRewarded");
  advert.timer.SetLoading();
  Sdk().Load(advert.format, advert.unitId);
}

void AdService::OnLoadFailed(FullScreen& advert) {
  advert.timer.Fail();
  Log::Info(fmt::format("{} Load Failed: {} t={}", advert.name, advert.timer.Failures(), advert.timer.SecondsLeft()));
}

void AdService::Poll(FullScreen& advert) {
  // This poll is the only way to Ready, as no loaded event is subscribed for these formats. With
  // the default interval an advert may be noticed up to about a second after it has loaded.
  if (advert.timer.IsLoading() && Sdk().IsReady(advert.format, advert.unitId)) advert.timer.SetReady();
}

void AdService::LoadRewarded() {
  // A retry that is only planned doesn't count as loading, so a request cuts its wait, say 64 s,
  // to the next tick. The failure count stays, and another failure waits just as long again.
  if (!rewarded_.unitId.empty() && !RewardedReady() && !IsRewardedLoading()) rewarded_.timer.ScheduleAtNextTick();
}

// ---- Showing -------------------------------------------------------------------------------------

Routine AdService::CoShowInterstitial(std::string placement) {
  // Turned away here, the caller still sees LastAdShown as the running or previous advert left it.
  if (playing_) co_return;
  if (!interstitial_.unitId.empty() && !InterstitialReady()) analytics_->AddEvent("pk_interstitial_not_ready");
  co_await CoShow(interstitial_, std::move(placement));
}

Routine AdService::CoShowRewarded() {
  if (playing_) co_return;
  lastRewardedReceived_ = false;
  co_await CoShow(rewarded_, {});
}

Routine AdService::CoShow(FullScreen& advert, std::string placement) {
  lastAdShown_ = false;
  if (advert.timer.IsReady()) {
    currentFullScreenAdClicked_ = false;
    // Set before Show, so that an event arriving during that call can clear it and isn't
    // overwritten afterwards.
    playing_ = true;
    try {
      Sdk().Show(advert.format, advert.unitId, placement);
    } catch (const std::exception& exception) {
      Log::Exception(exception, this);
      // With the flag cleared, CoWaitAd below skips its loop but still restores the sound.
      playing_ = false;
      advert.timer.ScheduleAtNextTick();
    }
    co_await CoWaitAd();
  }
  SetEmergencyNextButton(false);
}

Routine AdService::CoWaitAd() {
  float time = 0;
  while (playing_) {
    time += Time::RealDelta();
    // Counted in real time, from the start of the wait: with the default of 5 s the button appears
    // in the first frame at or past 5 s and stays until the advert ends or it is clicked.
    if (time >= emergencyNextButtonWaitTime) SetEmergencyNextButton(true);
    co_await NextFrame();
  }
  Sound::SetPaused(false);  // adverts leave the device in any state
  Sound::Restart();
}

void AdService::SetEmergencyNextButton(bool shown) {
  if (emergencyNextButton) emergencyNextButton->Owner().SetActive(shown);
}

bool AdService::AnyVisible() const { return emergencyNextButton && emergencyNextButton->Owner().IsActive(); }

void AdService::OnClickEmergencyNextButton() {
  playing_ = false;
  // The way out counts as a shown advert, just as if the player had closed it. Clearing playing_
  // lets CoWaitAd end on its next frame.
  lastAdShown_ = true;
  SetEmergencyNextButton(false);
}

// ---- What the platform tells ---------------------------------------------------------------------

void AdService::OnInterstitialHidden() {
  interstitial_.timer.ScheduleAtNextTick();
  playing_ = false;
  lastAdShown_ = true;
}

void AdService::OnInterstitialDisplayFailed() {
  analytics_->AddErrorEvent("AddService.InterstitialDisplayFailed");
  interstitial_.timer.ScheduleAtNextTick();
  // lastAdShown_ keeps the false that CoShow gave it, which is how the caller tells a failed
  // display from a closed advert.
  playing_ = false;
}

void AdService::OnRewardedHidden() {
  lastAdShown_ = true;
  LeaveRewarded();
}

void AdService::OnRewardedDisplayFailed() {
  analytics_->AddErrorEvent("AddService.RewardedDisplayFailed");
  LeaveRewarded();
}

// After a reward the next one is loaded only when somebody asks for it.
void AdService::LeaveRewarded() {
  playing_ = false;
  // CoShowRewarded clears this flag before each show and the reward event sets it. Without a
  // reward the next advert is loaded at once, so the player can try again.
  if (lastRewardedReceived_)
    rewarded_.timer.SetIdle();
  else
    rewarded_.timer.ScheduleAtNextTick();
}

void AdService::OnRevenuePaid(const char* placement, const IAdvertSdk::Revenue& revenue) {
  if (revenue.amount > 0)
    analytics_->AddRevenueEvent(placement, revenue.amount, revenue.networkName, revenue.adUnitId, revenue.placement);
}

void AdService::OnClicked(const char* placement, bool& alreadyClicked) {
  // Only the first click on an advert is reported. CoShow resets the flag for full-screen adverts;
  // for the banner, the next revenue event does.
  if (std::exchange(alreadyClicked, true)) return;
  analytics_->AddEvent("pk_ad_click", {{"placement", placement}});
}

void AdService::OnFirstBannerLoaded() {
  // Unsubscribed after the first load, so that later loads don't show a banner again that
  // HideBanner has taken away.
  Sdk().banner.Loaded.Remove(this);
  Sdk().ShowBanner(bannerUnitId_);
}

void AdService::ShowMediationDebugger() { Sdk().ShowMediationDebugger(); }
void AdService::ShowCreativeDebugger() { Sdk().ShowCreativeDebugger(); }

}  // namespace Pelko::HyperCasual
