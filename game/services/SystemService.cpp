/*
 * Holds the game's saved record and ties ads, analytics, resolution, sound, A/B groups and
 * vibration to it. ManualStart loads or creates the record, draws the groups if that hasn't been
 * done, and starts CoStart, which brings up the SDKs in turn. ManualUpdate then counts play time
 * and frame times, sends events and switches the shared canvas. Changes to the record go through
 * saveData_ and reach the preferences by Save, which refuses after ResetSaveData.
 */
#include "game/services/SystemService.h"

#include <algorithm>
#include <cmath>
#include <ctime>
#include <filesystem>
#include <limits>

#include "engine/app/App.h"
#include "engine/base/Random.h"
#include "engine/canvas/Canvas.h"
#include "engine/core/Assets.h"
#include "engine/core/Time.h"
#include "engine/picture/Graphics.h"
#include "engine/services/Json.h"
#include "engine/services/Services.h"
#include "game/services/NoConnectionWindow.h"
#include "game/services/Vibrator.h"
#include "game/services/adverts/AdKeys.h"
#include "game/services/adverts/AdService.h"
#include "game/services/analytics/Analytics.h"
#include "game/services/analytics/AnalyticsSdkWrapper.h"
#include "game/services/analytics/AttributionWrapper.h"
#include "game/services/developers/CpiTestKit.h"
#include "game/services/developers/DebugMenuBase.h"
#include "game/services/developers/FpsView.h"
#include "game/services/developers/HiddenCommand.h"
#include "game/services/screen/ResolutionTuning.h"
#include "game/services/sound/ISoundManager.h"

namespace Pelko::HyperCasual {

COMPONENT(SystemService);

namespace {

constexpr const char* RecordKey = "Pelko.HyperCasual.SystemService.SaveData";

std::string UtcText(std::time_t time) {
  char text[64] = "";
  std::tm parts{};
  // A time that gmtime_r can't split leaves the text empty.
  if (gmtime_r(&time, &parts)) std::strftime(text, sizeof text, "%x %X", &parts);
  return text;
}

std::int64_t GetDirectoryCreateTimestamp(const std::string& path) {  // µs since 1970; 0: there is none
  Log::Info("GetDirectoryCreateTimestamp : " + path);
  const std::optional<std::int64_t> seconds = Files::CreationTime(path);
  if (!seconds) return 0;
  const std::int64_t timestamp = *seconds * 1'000'000;
  Log::Info(fmt::format("\t{} -> {}", UtcText(static_cast<std::time_t>(*seconds)), timestamp));
  return timestamp;
}

// Where the app is installed, and where it keeps its files since it was first opened. What lies above those is the
// player's own and older than the game.
std::vector<std::string> InstallFolders() {
  const std::string resources = Assets::Root();
  return {std::filesystem::path(resources).parent_path().string(), Files::DataFolder(), resources};
}

}  // namespace

// ---- Start ---------------------------------------------------------------------------------------

void SystemService::ManualStart(AbTestEntries abTestEntries, std::function<void()> onTestGroupAssign,
                                CpiTestKit* cpiTestKit) {
  // Kept so that the groups can be drawn again later without the caller passing the entries anew.
  lastSetAbTestEntries_ = std::move(abTestEntries);
  analytics_ = std::make_shared<HyperCasual::Analytics>(cpiTestKit);
  if (!adService) adService = &Owner().GetOrAdd<AdService>();
  if (!attribution) attribution = &Owner().GetOrAdd<AttributionWrapper>();

  const int refreshRate = Graphics::RefreshRate();
  Graphics::Quality().targetFrameRate = refreshRate;
  Log::Info(fmt::format("SystemService.ManualStart: refreshRate={}", refreshRate));
  physicalWidth_ = static_cast<int>(Graphics::ScreenSize().x);
  physicalHeight_ = static_cast<int>(Graphics::ScreenSize().y);
  physicalDpi_ = Device::ScreenDpi();
  // The callback holds a Ref and tests it, so a call after this component is gone does nothing.
  OverrideOnHiddenCommandEnter([self = Ref<SystemService>(this)] {
    if (self) self->ShowDebugMenu();
  });

  // The order matters: a first start adds an event, so analytics_ must exist already, and
  // ApplyResolution and the A/B groups read and write the record made here.
  LoadOrCreateSaveData();
  ApplyResolution();
  if (!saveData_->testGroupAssigned) {
    InitializeAbTests(*lastSetAbTestEntries_);
    if (onTestGroupAssign) onTestGroupAssign();
  }

  logListener_ = Log::Listen([self = Ref<SystemService>(this)](const Log::Line& line) {
    if (self) self->OnLogReceived(line);
  });
  Device::LowMemory().Add(this, &SystemService::OnLowMemory);
  if (prevLevelButton)
    prevLevelButton->Clicked.Add(this, [this] {
      if (OnPrevLevelButton) OnPrevLevelButton();
    });
  if (nextLevelButton)
    nextLevelButton->Clicked.Add(this, [this] {
      if (OnNextLevelButton) OnNextLevelButton();
    });
  if (levelButtonsRoot) levelButtonsRoot->SetActive(false);
  if (soundManager) soundManager->ManualStart();
  Start(CoStart());
}

void SystemService::LoadOrCreateSaveData() {
  // Defaults go in first and the stored text is read over them. A text that can't be read counts
  // like none at all: the record starts afresh and the first opening is reported.
  saveData_ = NewSaveData();
  if (const std::string text = Preferences::GetString(RecordKey); !text.empty()) {
    try {
      Json::FromText(text, *saveData_);
      // Brings stored values into a usable range: no sample count becomes 1, and a dpi that is
      // zero, negative or not a number becomes the default.
      if (saveData_->msaa == 0) saveData_->msaa = 1;
      if (!(saveData_->urpDpi > 0)) saveData_->urpDpi = resolutionSettings.defaultUrpDpi;
      // Play time from earlier sessions counts as reported, so the next engagement event comes a
      // full interval after this start.
      lastSendTotalPlayTime_ = saveData_->totalPlayTime;
      return;
    } catch (const std::exception& exception) {
      Log::Exception(exception, this);
      saveData_ = NewSaveData();  // a part may have been read
    }
  }
  saveData_->firstOpenTime = UtcText(std::time(nullptr));
  analytics_->AddEvent("pk_first_open", {{"install_time", GetInstallTimestamp(InstallFolders())}});
}

std::shared_ptr<SystemService::SaveData> SystemService::NewSaveData() const {
  auto record = std::make_shared<SaveData>();
  record->urpDpi = resolutionSettings.defaultUrpDpi;
  return record;
}

// The earliest creation time among the folders. Zeros mean that a folder has none and are left
// out, since a zero would win: 0, 500 and 300 give 300.
std::int64_t SystemService::GetInstallTimestamp(const std::vector<std::string>& folders) {
  std::int64_t oldest = std::numeric_limits<std::int64_t>::max();
  for (const std::string& folder : folders)
    if (const std::int64_t timestamp = GetDirectoryCreateTimestamp(folder); timestamp != 0)
      oldest = std::min(oldest, timestamp);
  return oldest;
}

void SystemService::ApplyResolution() {
  // A tuning set from outside beforehand is kept. One is made here only when the app follows the
  // clock; otherwise the picture stays as it is.
  if (!resolutionTuning && App::FollowsClock())
    resolutionTuning = std::make_shared<ResolutionTuning>(resolutionSettings);
  if (!resolutionTuning) return;
  // Remembered so that ManualUpdate notices a new window size and applies the resolution again.
  tunedScreen_ = Graphics::ScreenSize();
  const float dpi =
      resolutionTuning->ApplyResolution(saveData_->urpDpi, saveData_->msaa, saveData_->shadowCascadeEnabled);
  // The tuning may settle on another dpi than the one asked for; only then is there something to
  // save.
  if (dpi == saveData_->urpDpi) return;
  saveData_->urpDpi = dpi;
  Save();
}

void SystemService::TryChangeResolution(bool downOnly) {
  if (resolutionTuning && resolutionTuning->TryChangeResolution(*saveData_, AvgFrameTime() * 1000, downOnly)) Save();
}

bool SystemService::HasHighPerformance() const {
  return !resolutionTuning || resolutionTuning->PhysicalDpi() <= ScreenDpi();
}

Routine SystemService::CoStart() {
  // Comes first and is waited for: which analytics SDK is made depends on IsInChina, which is
  // asked of the ad service once it has started.
  co_await adService->CoStart(*this, analytics_, AdKeys::Instantiate());
  if (attribution) attribution->ManualStart();
  analyticsSdk_ = std::make_shared<AnalyticsSdkWrapper>(adService && adService->IsInChina());
  analytics_->Start(analyticsSdk_, attribution.get());

  std::vector<std::pair<std::string, std::string>> properties;
  for (const std::string& value : saveData_->testGroupValues)
    properties.emplace_back(fmt::format("test_group_{}", properties.size()), value);
  analytics_->SetUserProperty(std::move(properties));
  buildVersion_ = AbTestValueList::ToInt(Assets::Text("Pelko/buildVersion.txt")).value_or(0);
}

// ---- Frame ---------------------------------------------------------------------------------------

void SystemService::ManualUpdate(float /*dt*/) {
  // There is no record before ManualStart, and the counting below writes to it.
  if (!saveData_) return;
  const float frameTime = Time::RealDelta();
  const float wantedTime = 1.0f / static_cast<float>(std::max(Graphics::Quality().targetFrameRate, 1));
  // Two measures of the frame: deltaTime is cut at the longest frame so that a hitch doesn't make
  // timers jump, while frameTime stays whole to show how bad the hitch was.
  const float deltaTime = std::min(frameTime, Time::LongestFrame());

  if (resolutionTuning && tunedScreen_ != Graphics::ScreenSize()) ApplyResolution();  // the window's size has changed
  if (soundManager) soundManager->ManualUpdate(deltaTime);
  fadeBackTime_ = std::max(fadeBackTime_ - deltaTime, 0.0f);
  // A frame's spike is its distance from the wanted time, raised to spikePowK so that big hitches
  // weigh more. At 50 frames a second, a frame of 0.05 s is 0.03 off, which makes 0.0009 with a
  // power of 2. While an ad plays, neither play time nor the level's figures nor the interstitial
  // timer move.
  if (!AdPlaying()) CountFrame(deltaTime, std::pow(std::abs(frameTime - wantedTime), spikePowK));
  if (adService) adService->ManualUpdate();
  analytics_->TrySend();
  UpdateCanvas(deltaTime);
  SendAttribution();
}

void SystemService::CountFrame(float deltaTime, float spike) {
  saveData_->totalPlayTime += deltaTime;
  // With an interval of 30 and the last event at 100, the next one goes out in the first frame at
  // 130 or more, and the next interval runs from the time actually sent.
  if (saveData_->totalPlayTime >= lastSendTotalPlayTime_ + engagementIntervalSeconds) {
    analytics_->AddEvent("pk_engagement", {{"total_play_time", saveData_->totalPlayTime}});
    lastSendTotalPlayTime_ = saveData_->totalPlayTime;
  }

  const float threshold = resolutionSettings.resolutionUpdateTimeThreshold;
  // True only in the frame in which levelTime_ crosses the threshold, as from 4.99 to 5.01 with a
  // threshold of 5, so it must be tested before levelTime_ grows.
  if (levelTime_ < threshold && levelTime_ + deltaTime >= threshold) TryChangeResolution(true);

  constexpr float Longest = 1;  // s: whoever is slower than that was busy elsewhere
  levelTime_ += deltaTime;
  // Takes the real frame time rather than deltaTime, which has been cut already, so that slow
  // frames show in the average.
  levelFrameTime_ += std::min(Time::RealDelta(), Longest);
  ++levelFrames_;
  levelSpikePowKSum_ += spike;
  if (!interstitialTimerPaused_) interstitialTimer_ += deltaTime;
}

void SystemService::UpdateCanvas(float deltaTime) {
  // Updated even while hidden, because its connection check runs on this call. The views come
  // before the canvas test, so a window that closes in this frame no longer keeps the canvas on.
  if (noConnectionWindow_) noConnectionWindow_->ManualUpdate(deltaTime);
  if (debugMenu_ && debugMenu_->Visible()) debugMenu_->ManualUpdate();
  if (!canvas) return;
  canvas->SetEnabled((adService && adService->AnyVisible()) ||
                     (noConnectionWindow_ && noConnectionWindow_->Visible()) || (debugMenu_ && debugMenu_->Visible()) ||
                     (levelButtonsRoot && levelButtonsRoot->IsActive()) || (fpsView_ && fpsView_->Visible()));
}

void SystemService::SendAttribution() {
  // Asked every frame, since the attribution arrives at a time of its own; the flag lets it be
  // sent once per run.
  if (attributionSent_ || !attribution || !attribution->Attribution()) return;
  attributionSent_ = true;
  const AttributionWrapper::AttributionInfo& info = *attribution->Attribution();
  analytics_->AddEvent("pk_attribution", {{"attr_ad_id", info.adId},
                                          {"attr_network", info.network},
                                          {"attr_ad_group", info.adGroup},
                                          {"attr_campaign", info.campaign},
                                          {"attr_creative", info.creative},
                                          {"attr_click_label", info.clickLabel},
                                          {"attr_tracker_name", info.trackerName},
                                          {"attr_tracker_token", info.trackerToken},
                                          {"attr_cost_type", info.costType},
                                          {"attr_cost_amount", info.costAmount.value_or(0)},
                                          {"attr_cost_currency", info.costCurrency},
                                          {"attr_fb_install_referrer", info.fbInstallReferrer}});
  Log::Info(info.ToText());
}

void SystemService::OnPause(bool paused) {
  // Marks the level's spike sum as spoiled, since a pause would look like a huge hitch. The value
  // is so far below zero that ordinary spikes added later vanish in rounding, and the sum stays
  // there until it is set anew.
  if (paused) levelSpikePowKSum_ = std::numeric_limits<float>::lowest();
}

void SystemService::OnDestroy() { Log::StopListening(logListener_); }

void SystemService::OnLowMemory() { Assets::ReleaseUnused(); }

// ---- A/B groups ----------------------------------------------------------------------------------

AbTestValueList SystemService::GetAbTestValueList() const {
  if (!saveData_) return AbTestValueList();
  // Points at the group values but shares ownership of the whole record, so the values outlive a
  // ResetSaveData that replaces saveData_.
  return AbTestValueList(std::shared_ptr<const AbTestValueList::Values>(saveData_, &saveData_->testGroupValues));
}

void SystemService::InitializeAbTests(const AbTestEntries& entries) {
  for (const std::optional<AbTestEntry>& entry : entries)
    if (entry) InitializeAbTest(*entry);
  saveData_->testGroupAssigned = true;
  // Saved at once together with the assigned flag, so that a player stays in the same groups at
  // the next start.
  Save();
}

void SystemService::InitializeAbTest(const AbTestEntry& entry) {
  if (entry.values.empty())
    return Log::Error(fmt::format("SystemService.InitializeAbTest(): Entry has no value. index={} prefix={}",
                                  entry.index, entry.prefix));

  // A device without a vibrator can't take part in a test of vibration. It gets the value "null"
  // instead of a drawn one, which keeps it out of the compared groups.
  const bool lacksFeature =
      entry.requiredFeature == AbTestEntry::RequiredFeature::Vibrator && !Vibrator::Instance().Enabled();
  const auto drawn =
      static_cast<std::size_t>(lacksFeature ? 0 : Random::Range(0, static_cast<int>(entry.values.size())));
  const auto index = static_cast<std::size_t>(entry.index);
  std::vector<std::string>& values = saveData_->testGroupValues;
  // The place in the list is the entry's own index, not the order of the calls. Entries with index
  // 0 and 2 leave an empty text at 1.
  if (values.size() <= index) values.resize(index + 1);
  // Prefix "a" with the drawn value "x" is stored as "a_x".
  values[index] = entry.prefix + "_" + (lacksFeature ? "null" : entry.values[drawn]);
}

void SystemService::ReassignAbTestsAndReload(std::optional<AbTestEntries> newEntries) {
  if (newEntries) lastSetAbTestEntries_ = std::move(newEntries);
  if (!lastSetAbTestEntries_ || !saveData_)
    return Log::Error("No AB TestEntries Set. ReassignAbTestsAndReload() is ignored.");
  // Must be cleared first: InitializeAbTests ends in Save, which would otherwise refuse after an
  // earlier reset.
  onceSaveDataReseted_ = false;
  InitializeAbTests(*lastSetAbTestEntries_);
  Log::Warning(fmt::format("AbTests reassigned: {}", fmt::join(saveData_->testGroupValues, ", ")));
  if (OnReloadButton) OnReloadButton();
}

// ---- The record ----------------------------------------------------------------------------------

void SystemService::ResetSaveData() {
  if (!lastSetAbTestEntries_) return Log::Error("No AB TestEntries Set. ResetSaveData() is ignored.");
  // Lowered so that the fresh record can be saved by InitializeAbTests, and raised again at the
  // end. From then on Save is refused, so that nothing still running writes over the fresh record
  // before the restart.
  onceSaveDataReseted_ = false;
  saveData_ = NewSaveData();
  // The new record's play time starts over, and the old mark would hold back engagement events
  // until it was passed.
  lastSendTotalPlayTime_ = 0;
  InitializeAbTests(*lastSetAbTestEntries_);
  Log::Warning("SaveData has been reseted. REBOOT APPLICATION.");
  onceSaveDataReseted_ = true;
}

void SystemService::Save() {
  if (!saveData_) return;
  if (onceSaveDataReseted_) return Log::Error("SaveData has been reseted. REBOOT APPLICATION. Save() is ignored.");
  Preferences::SetString(RecordKey, Json::ToText(*saveData_));
  Preferences::Save();
}

void SystemService::DeleteSaveData() {
  // Only the stored text goes. The record in memory stays, and a later Save stores it again.
  Preferences::Delete(RecordKey);
  Preferences::Save();
}

// On false the caller's fields may already be partly filled, as the reading can fail midway.
bool SystemService::ReadUserData(const std::function<void(FieldVisitor&)>& visit) const {
  if (!HasUserData()) return false;
  try {
    Json::Read(saveData_->userData, visit);
    return true;
  } catch (const std::exception& exception) {
    Log::Exception(exception, this);
    return false;
  }
}

bool SystemService::WriteUserData(const std::function<void(FieldVisitor&)>& visit) {
  if (!saveData_) return false;
  try {
    // If writing throws, the assignment doesn't happen: the old user data stays in the record and
    // nothing is saved.
    saveData_->userData = Json::Write(visit, false);
  } catch (const std::exception& exception) {
    Log::Exception(exception, this);
    return false;
  }
  Save();
  return true;
}

// ---- Vibration -----------------------------------------------------------------------------------

bool SystemService::HasVibrator() const { return Vibrator::Instance().Enabled(); }
bool SystemService::VibrationEnabled() const { return saveData_ && saveData_->vibrationEnabled; }

void SystemService::SetEnableVibration(bool enabled) {
  // Setting the same value again costs no write to the preferences.
  if (!saveData_ || saveData_->vibrationEnabled == enabled) return;
  saveData_->vibrationEnabled = enabled;
  Save();
}

void SystemService::VibrateWeak() {
  if (VibrationEnabled()) Vibrator::Instance().VibrateWeak();
}
void SystemService::VibrateStrong() {
  if (VibrationEnabled()) Vibrator::Instance().VibrateStrong();
}

}  // namespace Pelko::HyperCasual
