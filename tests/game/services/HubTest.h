// The hub with a phone that does what the test says, and a clock that the test steps.
#pragma once

#include <set>

#include <gtest/gtest.h>

#include "engine/canvas/Canvas.h"
#include "engine/core/Assets.h"
#include "engine/core/Log.h"
#include "engine/core/World.h"
#include "game/services/SystemService.h"
#include "game/services/adverts/AdKeys.h"
#include "game/services/adverts/AdService.h"
#include "game/services/analytics/Analytics.h"
#include "game/services/phone/IAdvertSdk.h"
#include "game/services/phone/IAnalyticsSdk.h"
#include "game/services/phone/IReviewSdk.h"
#include "game/services/phone/PhoneSdks.h"
#include "game/services/sound/ISoundManager.h"
#include "tests/engine/services/TempFolder.h"

namespace Pelko::HyperCasual {

using Texts = std::vector<std::string>;

// Loads, shows and banner switches are only written down in calls. Nothing ends by itself: a test
// plays the platform's part and calls, say, adverts->interstitial.Hidden().
struct FakeAdverts : IAdvertSdk {
  bool initialized = true;
  std::string country;
  std::set<Format> ready;
  Texts calls;

  void Initialize() override {}
  bool IsInitialized() const override { return initialized; }
  std::string CountryCode() const override { return country; }
  void Load(Format, const std::string& unit) override { calls.push_back("load " + unit); }
  // Only the set that the test fills counts. A Load doesn't make a format ready, and the unit is
  // ignored.
  bool IsReady(Format format, const std::string&) const override { return ready.contains(format); }
  void Show(Format, const std::string& unit, const std::string&) override { calls.push_back("show " + unit); }
  void CreateBanner(const std::string&) override {}
  void SetBannerBackgroundColor(const std::string&, Color) override {}
  void ShowBanner(const std::string&) override { calls.push_back("show banner"); }
  void HideBanner(const std::string&) override { calls.push_back("hide banner"); }
  void ShowMediationDebugger() override {}
  void ShowCreativeDebugger() override {}
  int Count(const std::string& call) const { return static_cast<int>(std::count(calls.begin(), calls.end(), call)); }
};

struct FakeAnalytics : IAnalyticsSdk {
  Status status = Status::Available;
  std::string failsAt;  // this event or user property; "*" for every event
  int attempts = 0;
  Texts told;  // names alone; user properties as "key=value"
  std::vector<std::pair<std::string, std::vector<Parameter>>> events;

  bool IsPresent() const override { return true; }
  void CheckDependencies(std::function<void(Status)> done) override { done(status); }
  StandardNames Names() const override { return {"open", "start", "end", "name", "index"}; }
  void LogEvent(const std::string& name, const std::vector<Parameter>& parameters) override {
    // Counted before the refusal, so attempts includes the events that threw, while told and
    // events hold only those that went through.
    ++attempts;
    if (failsAt == "*" || failsAt == name) throw std::runtime_error("the platform refuses");
    told.push_back(name);
    events.emplace_back(name, parameters);
  }
  void SetUserProperty(const std::string& key, const std::string& value) override {
    // A property is refused only by its own key; "*" stops events and lets properties pass.
    if (failsAt == key) throw std::runtime_error("the platform refuses");
    told.push_back(key + "=" + value);
  }
  int Count(const std::string& name) const { return static_cast<int>(std::count(told.begin(), told.end(), name)); }
  // Needs at least one logged event, since back() of an empty vector is undefined. User properties
  // go into told but not into events, so told.back() and Last() can speak of different calls.
  Texts Last() const {  // the last event's parameters
    Texts texts;
    for (const Parameter& parameter : events.back().second)
      texts.push_back(
          std::visit([&](const auto& value) { return fmt::format("{}={}", parameter.name, value); }, parameter.value));
    return texts;
  }
};

struct FakeReview : IReviewSdk {
  int requests = 0, launches = 0;
  // Each request hands out this same object, so a test can set done later and whoever is waiting
  // sees it. A launch gets a new one that is done already.
  std::shared_ptr<Operation> request = std::make_shared<Operation>(Operation{true, false, "NoError"});
  std::shared_ptr<const Operation> RequestReviewFlow() override { return ++requests, request; }
  std::shared_ptr<const Operation> LaunchReviewFlow() override {
    return ++launches, std::make_shared<Operation>(Operation{true, false, "NoError"});
  }
};

class FakeSound : public Component, public ISoundManager {  // fades as the real one does
 public:
  float volume = 0, start = 0, target = 0, duration = 0, time = 0;  // dB, s
  void ManualStart() override {}
  void ManualUpdate(float deltaTime) override {
    // Before the first fade the duration is 0; returning here keeps the volume a test has set and
    // avoids dividing by zero.
    if (duration <= 0) return;
    time += deltaTime;
    // Linear in dB: a fade from 0 to -80 in 2 s stands at -40 after 1 s. The min holds it at the
    // target once the time is over.
    volume = start + (target - start) * std::min(time / duration, 1.0f);
  }
  void StopAllSe() override {}
  float MasterVolume() const override { return volume; }
  // Starts from the volume of this moment, so a fade that cuts off another one goes on without a
  // jump.
  void FadeMasterVolume(float to, float seconds) override { start = volume, target = to, duration = seconds, time = 0; }
  float SilenceThresholdDb() const override { return -80; }
};

// The constructor makes a hub but doesn't start it, so a test can still change the hub, the phone
// or the saved record before it calls Start.
class HubTest : public testing::Test {
 protected:
  HubTest() {
    Log::SetQuiet(true);
    Assets::Clear();
    BeginRun();
  }
  ~HubTest() override {
    World::Reset();
    Assets::Clear();
  }

  // A start of the app; what the last one has saved is there.
  void BeginRun() {
    World::Reset();
    Preferences::Reload();
    auto keys = std::make_shared<AdKeys>();
    keys->interstitialAdUnitId = "interstitial";
    keys->rewardedAdUnitId = "rewarded";
    keys->bannerAdUnitId = "banner";
    Assets::Put("Pelko/AdKeys", keys);
    PhoneSdks& phone = PhoneSdks::Current();
    // Each run gets new fakes with empty lists. What a test has set on the old ones, such as the
    // ready formats, must be set again after BeginRun.
    phone.adverts = adverts = std::make_shared<FakeAdverts>();
    phone.analytics = analytics = std::make_shared<FakeAnalytics>();
    phone.review = review = std::make_shared<FakeReview>();
    // Reads the member at each call, so a test can go offline and online in the middle of a run.
    phone.hasConnection = [this] { return connected; };
    hub = &(new SceneObject("Hub"))->Add<SystemService>();
    sound = &hub->Owner().Add<FakeSound>();
    hub->soundManager = sound;
    log.clear();
    Log::Listen([this](const Log::Line& line) { log.push_back(line.text); });
  }
  void Start(AbTestEntries entries = {}) { hub->ManualStart(std::move(entries)); }

  void Frame(float seconds = 0.1f) {
    // The world steps first, then the hub, by the same seconds. Tests that need only the clock
    // call World::Frame themselves.
    World::Frame(seconds);
    hub->ManualUpdate(seconds);
  }
  void Play(float seconds) {
    // Play goes in frames of 0.1 s: 1.2 s are 12 frames. Rounding matters because a product just
    // below a whole number would lose a frame in a plain cast.
    for (int i = 0; i < static_cast<int>(std::lround(seconds * 10)); ++i) Frame();
  }
  bool WasLogged(std::string_view text) const {
    return std::any_of(log.begin(), log.end(), [&](const std::string& line) { return line.find(text) != line.npos; });
  }

  // As the first member it is made before the constructor's body calls BeginRun, and it goes after
  // all the other members.
  Engine::TempFolder folder;
  std::shared_ptr<FakeAdverts> adverts;
  std::shared_ptr<FakeAnalytics> analytics;
  std::shared_ptr<FakeReview> review;
  bool connected = true;
  // Both point into the current run. BeginRun replaces them, so no test may keep an old copy
  // across it.
  SystemService* hub = nullptr;
  FakeSound* sound = nullptr;
  Texts log;
};

}  // namespace Pelko::HyperCasual
