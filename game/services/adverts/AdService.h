// Full-screen adverts and the banner. It keeps one interstitial loaded, a rewarded advert on request, and shows them
// as routines that end when the advert is over. When to show them is the hub's business.
#pragma once

#include <memory>
#include <string>

#include "engine/core/Component.h"
#include "game/services/Names.h"
#include "game/services/adverts/AdLoadTimer.h"
#include "game/services/phone/IAdvertSdk.h"

namespace Engine {
class Button;
}

namespace Pelko {
class AdKeys;
}

namespace Pelko::HyperCasual {

class Analytics;
class SystemService;

class AdService : public Component {
 public:
  float emergencyNextButtonWaitTime = 5;  // s that an advert may take before the player gets a way out
  float checkLoadStateInterval = 1;       // s
  Ref<Button> emergencyNextButton;        // that way out; hidden except during a long advert
  FIELDS(emergencyNextButtonWaitTime, checkLoadStateInterval, emergencyNextButton)

  // Ends when the platform has started; before that no advert is loaded.
  Routine CoStart(SystemService& systemService, std::shared_ptr<Analytics> analytics,
                  std::shared_ptr<const AdKeys> adKeys);
  void ManualUpdate();

  Routine CoShowInterstitial(std::string placement);
  Routine CoShowRewarded();
  void LoadRewarded();  // soon, unless it is ready or loading already
  void HideBanner() { bannerDisableRequested_ = true; }
  void ShowMediationDebugger();
  void ShowCreativeDebugger();

  bool Playing() const { return playing_; }          // an advert covers the screen
  bool LastAdShown() const { return lastAdShown_; }  // the last one ran until the player closed it
  bool LastRewardedReceived() const { return lastRewardedReceived_; }
  bool IsInChina() const { return isInChina_; }
  bool AnyVisible() const;  // the way out is shown

  bool InterstitialReady() const { return interstitial_.timer.IsReady(); }
  bool IsInterstitialQueued() const { return interstitial_.timer.IsQueued(); }
  bool IsInterstitialLoading() const { return interstitial_.timer.IsLoading(); }
  bool RewardedReady() const { return rewarded_.timer.IsReady(); }
  bool IsRewardedQueued() const { return rewarded_.timer.IsQueued(); }
  bool IsRewardedLoading() const { return rewarded_.timer.IsLoading(); }

 private:
  struct FullScreen {  // one of the two formats that cover the screen
    IAdvertSdk::Format format;
    const char* name;  // in logs
    std::string unitId{};
    AdLoadTimer timer{};
  };

  Routine CoInitializeMediationSdk();
  void SetupMediationCallbacks();
  void ProcessMediationConfiguration();

  void Load(FullScreen& advert);
  void OnLoadFailed(FullScreen& advert);
  void Poll(FullScreen& advert);
  Routine CoShow(FullScreen& advert, std::string placement);
  Routine CoWaitAd();
  void SetEmergencyNextButton(bool shown);
  void OnClickEmergencyNextButton();

  void OnInterstitialHidden();
  void OnInterstitialDisplayFailed();
  void OnRewardedHidden();
  void OnRewardedDisplayFailed();
  void LeaveRewarded();
  void OnRevenuePaid(const char* placement, const IAdvertSdk::Revenue& revenue);
  void OnClicked(const char* placement, bool& alreadyClicked);
  void OnFirstBannerLoaded();

  Ref<SystemService> systemService_;
  std::shared_ptr<Analytics> analytics_;
  std::string bannerUnitId_;
  FullScreen interstitial_{IAdvertSdk::Format::Interstitial, "Interstitial"};
  FullScreen rewarded_{IAdvertSdk::Format::Rewarded, "Rewarded"};
  float loadStateCheckTimer_ = 0;  // s until the platform is asked again
  bool ready_ = false;
  bool playing_ = false;
  bool lastAdShown_ = false;
  bool lastRewardedReceived_ = false;
  bool isInChina_ = false;
  bool bannerDisableRequested_ = false;
  bool currentBannerClicked_ = false;
  bool currentFullScreenAdClicked_ = false;
};

}  // namespace Pelko::HyperCasual
