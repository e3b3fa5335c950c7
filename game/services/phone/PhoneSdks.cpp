/*
 * Supplies an answer for every kind of phone service it covers when the program brings none. The
 * constructor fills a PhoneSdks with objects that do nothing or answer at once, while vibration,
 * the connection check and the post function go to the engine's device and network. LogEvents sets
 * a flag shared by all runs, which the analytics object reads later, when it is asked for its
 * dependencies.
 */
#include "game/services/phone/PhoneSdks.h"

#include "engine/core/Log.h"
#include "engine/core/PerRun.h"
#include "engine/services/Services.h"
#include "game/services/phone/IAdvertSdk.h"
#include "game/services/phone/IAnalyticsSdk.h"
#include "game/services/phone/IAttributionSdk.h"
#include "game/services/phone/IReviewSdk.h"
#include "game/services/phone/IVibrationSdk.h"

namespace Pelko::HyperCasual {
namespace {

// It says that it has started, or nothing that waits for it would ever begin. No advert ever gets ready.
class NoAdverts final : public IAdvertSdk {
  void Initialize() override {}
  bool IsInitialized() const override { return true; }
  std::string CountryCode() const override { return {}; }
  void Load(Format, const std::string&) override {}
  bool IsReady(Format, const std::string&) const override { return false; }
  void Show(Format, const std::string&, const std::string&) override {}
  void CreateBanner(const std::string&) override {}
  void SetBannerBackgroundColor(const std::string&, Color) override {}
  void ShowBanner(const std::string&) override {}
  void HideBanner(const std::string&) override {}
  void ShowMediationDebugger() override {}
  void ShowCreativeDebugger() override {}
};

bool logsEvents = false;

class NoAnalytics final : public IAnalyticsSdk {
  bool IsPresent() const override { return false; }
  void CheckDependencies(std::function<void(Status)> done) override {
    // The answer comes before this call returns, so the caller must be ready for it beforehand.
    // The flag counts only at this moment: LogEvents has to come first to turn Absent into
    // Available.
    done(logsEvents ? Status::Available : Status::Absent);
  }
  StandardNames Names() const override { return {"AppOpen", "LevelStart", "LevelEnd", "LevelName", "Index"}; }
  void LogEvent(const std::string& name, const std::vector<Parameter>& parameters) override {
    std::string text = "Event " + name;
    // The value holds one of several types, and visit formats whichever it is: LevelStart with an
    // Index of 3 becomes "Event LevelStart Index=3".
    for (const Parameter& parameter : parameters)
      text +=
          std::visit([&](const auto& value) { return fmt::format(" {}={}", parameter.name, value); }, parameter.value);
    Log::Info(text);
  }
  void SetUserProperty(const std::string& key, const std::string& value) override {
    Log::Info(fmt::format("User property {}={}", key, value));
  }
};

class NoAttribution final : public IAttributionSdk {
  void Initialize(const Config&) override {}
  // AttributionChanged isn't raised here, so nothing may depend on hearing it.
  void RequestAttribution() override {}
  std::string MediationSource() const override { return {}; }
  void TrackEvent(const TrackedEvent&) override {}
  void TrackAdRevenue(const AdRevenue&) override {}
};

class NoReview final : public IReviewSdk {
  std::shared_ptr<const Operation> RequestReviewFlow() override { return Answer(); }
  std::shared_ptr<const Operation> LaunchReviewFlow() override { return Answer(); }
  // Both done and failed are set from the start: a caller that polls done stops at its first look
  // and finds the failure there.
  static std::shared_ptr<const Operation> Answer() {
    return std::make_shared<Operation>(Operation{true, true, "NotAvailable"});
  }
};

class DeviceVibration final : public IVibrationSdk {
  static constexpr int Usual = 250;  // ms
  bool HasVibrator() const override { return Engine::Device::CanVibrate(); }
  void Vibrate() override { Engine::Device::Vibrate(Usual); }
  void Vibrate(int milliseconds) override { Engine::Device::Vibrate(milliseconds); }
};

}  // namespace

// installReferrer stays null and has to be tested before use; the other members are all filled.
PhoneSdks::PhoneSdks()
    : adverts(std::make_shared<NoAdverts>()),
      analytics(std::make_shared<NoAnalytics>()),
      attribution(std::make_shared<NoAttribution>()),
      review(std::make_shared<NoReview>()),
      vibration(std::make_shared<DeviceVibration>()),
      hasConnection(Engine::Device::HasConnection),
      post(Engine::Http::Post) {}

PhoneSdks& PhoneSdks::Current() {
  static PerRun<PhoneSdks> sdks;
  return *sdks;
}

void PhoneSdks::LogEvents(bool on) { logsEvents = on; }

}  // namespace Pelko::HyperCasual
