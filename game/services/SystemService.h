// The hub of the maker's services: adverts, analytics, attribution, A/B groups, store review. The boot starts it once
// with ManualStart and ticks it with ManualUpdate in every frame; the level cycle reports its levels and asks for
// adverts between them:
//
//   systemService->OnLevelStart(name, true, false, false);
//   ...
//   systemService->OnLevelEnd(name, true);
//   co_await systemService->CoTryShowInterstitial(30);
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Log.h"
#include "game/services/IVibrator.h"
#include "game/services/Names.h"
#include "game/services/analytics/AbTestEntry.h"
#include "game/services/analytics/AbTestValueList.h"
#include "game/services/controls/Store.h"

namespace Engine {
class Button;
class Canvas;
}  // namespace Engine

namespace Pelko {
class DebugMenuBase;
class FullScreenInputHandler;
class HiddenCommand;
class ISoundManager;
class NoConnectionWindow;
}  // namespace Pelko

namespace Pelko::HyperCasual {

class AdService;
class Analytics;
class AnalyticsSdkWrapper;
class AttributionWrapper;
class CpiTestKit;
class FpsView;
class ResolutionTuning;

class SystemService : public Component, public IVibrator {
 public:
  struct ResolutionSettings {
    std::vector<int> urpAssets{1024, 2048, 4096};  // pixels of the shadow maps to choose from
    float defaultUrpDpi = 250;                     // of a new player's picture
    float resolutionPremium = 0.25f;               // how much a fine picture is worth beside a fluent one
    float shadowDistanceCasceded = 256;            // m
    float shadowDistanceNonCasceded = 64;
    int minVmin = 480;                        // pixels that the picture's shorter side keeps
    bool shadowCascadeEnabled = false;        // good devices may have two cascades
    float resolutionUpdateTimeThreshold = 8;  // s of a level before its frame times mean anything
    float fpsResoRatioUpdate = 0.5f;          // weight of the newest measurement
    float resoScorePower = 64;                // how surely the better setting is chosen
    float resoScoreMsaaPower = 0.125f;
    float resoScoreCascadeFactor = 1.05f;
    FIELDS(urpAssets, defaultUrpDpi, resolutionPremium, shadowDistanceCasceded, shadowDistanceNonCasceded, minVmin,
           shadowCascadeEnabled, resolutionUpdateTimeThreshold, fpsResoRatioUpdate, resoScorePower, resoScoreMsaaPower,
           resoScoreCascadeFactor)
    float GetShadowDistance(bool cascaded) const {
      return cascaded ? shadowDistanceCasceded : shadowDistanceNonCasceded;
    }
  };

  int reviewRequestTimeInSeconds = 1200;  // of play, after which the player is asked to rate the game, once
  float spikePowK = 4;                    // how much more long frames count than many slightly long ones
  int engagementIntervalSeconds = 30;     // of play without any level event
  ResolutionSettings resolutionSettings;
  Ref<HiddenCommand> hiddenCommand;  // opens the developer menu
  Ref<ISoundManager> soundManager;
  Ref<SceneObject> canvasTransform;  // what the hub shows is made below it
  Ref<SceneObject> debugMenuPrefab;
  Ref<AdService> adService;  // the one beside it unless set
  Ref<Canvas> canvas;        // the hub's own
  Ref<SceneObject> levelButtonsRoot;
  Ref<Button> prevLevelButton, nextLevelButton;
  Ref<AttributionWrapper> attribution;  // the one beside it unless set
  FIELDS(reviewRequestTimeInSeconds, spikePowK, engagementIntervalSeconds, resolutionSettings, hiddenCommand,
         soundManager, canvasTransform, debugMenuPrefab, adService, canvas, levelButtonsRoot, prevLevelButton,
         nextLevelButton, attribution)

  // What the player's device keeps of the hub.
  struct SaveData {
    double totalPlayTime = 0;  // s over all runs, without adverts
    bool vibrationEnabled = true;
    bool soundEnabled = true;
    bool testGroupAssigned = false;
    bool reviewRequested = false;
    std::vector<std::string> testGroupValues;
    float urpDpi = 0;
    int msaa = 1;
    bool shadowCascadeEnabled = false;
    std::string firstOpenTime;  // UTC
    std::string userData;       // a record of the game's, as JSON
    float prevFps = 0;
    float prevUrpDpi = 0;
    int prevMsaa = 0;
    bool prevShadowCascadeEnabled = false;
    float dFpsPerReso = 0;
    FIELDS(totalPlayTime, vibrationEnabled, soundEnabled, testGroupAssigned, reviewRequested, testGroupValues, urpDpi,
           msaa, shadowCascadeEnabled, firstOpenTime, userData, prevFps, prevUrpDpi, prevMsaa, prevShadowCascadeEnabled,
           dFpsPerReso)
  };

  // ---- Start and frame -------------------------------------------------------------------------

  void ManualStart(AbTestEntries abTestEntries, std::function<void()> onTestGroupAssign = {},
                   CpiTestKit* cpiTestKit = nullptr);
  void ManualUpdate(float dt);
  void OnPause(bool paused) override;
  void OnDestroy() override;
  void OnLowMemory();  // the device is running out of it
  static std::int64_t GetInstallTimestamp(
      const std::vector<std::string>& folders);  // µs since 1970: the oldest one's; the largest number without any

  HyperCasual::Analytics* Analytics() const { return analytics_.get(); }  // null before the start
  ISoundManager* SoundManager() const { return soundManager.get(); }
  IVibrator& Vibrator() { return *this; }
  int BuildVersion() const { return buildVersion_; }           // 0: unknown
  const std::string& LastError() const { return lastError_; }  // of the log
  int PhysicalWidth() const { return physicalWidth_; }         // pixels
  int PhysicalHeight() const { return physicalHeight_; }
  float PhysicalDpi() const { return physicalDpi_; }  // 0: unknown

  // ---- Record and A/B groups -------------------------------------------------------------------

  AbTestValueList GetAbTestValueList() const;
  void ReassignAbTestsAndReload(std::optional<AbTestEntries> newEntries = {});  // the last ones unless given
  void ResetSaveData();  // for developers; from then on nothing is saved until the app starts again
  void DeleteSaveData();
  void Save();
  const SaveData* Record() const { return saveData_.get(); }  // null before the start

  // A record of the game's own, kept in the hub's.
  bool HasUserData() const { return saveData_ && !saveData_->userData.empty(); }
  template <class T>
  T LoadUserData() const {  // a new one when there is none or it can't be read
    T data;
    return ReadUserData([&](FieldVisitor& visitor) { data.VisitFields(visitor); }) ? data : T();
  }
  template <class T>
  bool SaveUserData(const T& data) {
    return WriteUserData([&](FieldVisitor& visitor) { const_cast<T&>(data).VisitFields(visitor); });
  }

  // ---- Levels ----------------------------------------------------------------------------------

  void OnLevelStart(const std::string& levelName, bool sendEvent, bool enableOpaqueTexture, bool enableDepthTexture);
  void OnLevelEnd(const std::string& levelName, bool sendEvent);
  void OnLevelFail(bool sendEvent);
  void OnPastLevelEnd(bool sendEvent);  // for games that report a level late
  void OnPastLevelFail(bool sendEvent);
  void OnPurchase(const Store::Item& item);
  float LevelTime() const { return levelTime_; }  // s, without adverts
  double AvgFrameTime() const;                    // s; 0 without frames
  float CalcFrameSpike() const;  // s by which frames were too long, long ones above all; −1 when the app was paused

  // ---- Adverts and review ----------------------------------------------------------------------

  // An advert when the last one is so many seconds of play ago, or once the store's rating dialog in its place.
  Routine CoTryShowInterstitial(float interval, std::string placement = {});
  Routine CoShowRewarded();
  bool RewardedReady() const;
  bool LastRewardedReceived() const;  // the last rewarded advert granted its reward
  bool LastInterstitialShown() const { return lastInterstitialShown_; }
  bool InterstitialReady() const;
  void LoadRewarded();
  bool AdPlaying() const;
  void HideBanner();
  float InterstitialTimer() const { return interstitialTimer_; }  // s of play since the last interstitial
  bool InterstitialTimerPaused() const { return interstitialTimerPaused_; }
  void SetInterstitialTimerPaused(bool paused);
  void ResetInterstitialTimer() { interstitialTimer_ = 0; }
  bool WillShowInterstitial(float interval, float additionalTime) const {
    return interval <= interstitialTimer_ + additionalTime;
  }
  void InitNoConnectionWindow(int torrelanceSeconds);
  void CheckAttributionAttStatus();
  void RequestInAppReviewForDebug();
  void ShowMediationDebugger();
  void ShowCreativeDebugger();

  // ---- Vibration -------------------------------------------------------------------------------

  bool HasVibrator() const override;
  bool VibrationEnabled() const override;
  void SetEnableVibration(bool enabled) override;
  void VibrateWeak() override;
  void VibrateStrong() override;

  // ---- For developers: the game sets what these do ---------------------------------------------

  std::function<void()> OnPrevLevelButton, OnNextLevelButton, OnReloadButton;
  std::function<std::string()> DebugLevelInfoProvider;
  std::function<void()> OnSimulateNewInstallButton, OnOfferPreviewButton;
  std::function<bool()> DebugUnlimitedAmmoGetter;
  std::function<void(bool)> OnToggleUnlimitedAmmo;
  void ShowDebugMenu();
  void OverrideOnHiddenCommandEnter(std::function<void()> action);  // instead of the menu
  void UpdateInputStateOnDebugMenu(FullScreenInputHandler& inputHandler);
  void SetEnableFpsView(bool enabled);
  void SetEnableLevelMoveDebug(bool enabled);  // buttons to the levels before and after
  std::string GetDebugLevelInfo() const;
  bool GetDebugUnlimitedAmmo() const;
  void SetDebugUnlimitedAmmo(bool on);
  void SimulateNewInstallForDebug();
  void ShowOfferPreviewForDebug();

  // ---- Picture ---------------------------------------------------------------------------------

  std::shared_ptr<ResolutionTuning>
      resolutionTuning;  // null in runs that don't follow the clock: those are to be repeated
  float ScreenDpi() const { return saveData_ ? saveData_->urpDpi : 0; }  // of the picture
  int MsaaSamples() const { return saveData_ ? saveData_->msaa : 1; }
  bool ShadowCascaded() const { return saveData_ && saveData_->shadowCascadeEnabled; }
  bool HasHighPerformance() const;  // the picture is as fine as the screen

 private:
  class SoundSilence;

  Routine CoStart();
  void LoadOrCreateSaveData();
  std::shared_ptr<SaveData> NewSaveData() const;
  void ApplyResolution();
  void TryChangeResolution(bool downOnly);
  bool ReadUserData(const std::function<void(FieldVisitor&)>& visit) const;
  bool WriteUserData(const std::function<void(FieldVisitor&)>& visit);
  void InitializeAbTests(const AbTestEntries& entries);
  void InitializeAbTest(const AbTestEntry& entry);
  void CountFrame(float deltaTime, float spike);
  void UpdateCanvas(float deltaTime);
  void SendAttribution();

  void SendLevelMetrics(const char* eventName, bool sendEvent);
  void OnLogReceived(const Log::Line& line);
  void OnException(const std::string& logString, std::string_view stackTrace);

  std::shared_ptr<HyperCasual::Analytics> analytics_;
  std::shared_ptr<AnalyticsSdkWrapper> analyticsSdk_;
  std::shared_ptr<SaveData> saveData_;
  std::optional<AbTestEntries> lastSetAbTestEntries_;
  Ref<DebugMenuBase> debugMenu_;
  Ref<FpsView> fpsView_;
  Ref<NoConnectionWindow> noConnectionWindow_;
  int logListener_ = 0;
  int buildVersion_ = 0;
  int physicalWidth_ = 0, physicalHeight_ = 0;
  Vec2 tunedScreen_{};  // pixels
  float physicalDpi_ = 0;
  std::string lastError_;
  bool onceSaveDataReseted_ = false;
  bool attributionSent_ = false;
  bool lastInterstitialShown_ = false;
  bool interstitialTimerPaused_ = false;
  float interstitialTimer_ = 0;
  double lastSendTotalPlayTime_ = 0;  // s of play at the last level or engagement event
  float levelTime_ = 0;
  float levelFrameTime_ = 0;  // s, also of frames so slow that the game doesn't follow them
  int levelFrames_ = 0;
  float levelSpikePowKSum_ = 0;

  int soundSilences_ = 0;         // adverts that want silence now
  float volumeBeforeAdvert_ = 0;  // dB
  float fadeBackTime_ = 0;        // s until that volume is reached again
};

}  // namespace Pelko::HyperCasual
