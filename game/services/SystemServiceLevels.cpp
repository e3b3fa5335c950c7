// What the hub reports of levels and errors.
#include <cmath>

#include "game/services/SystemService.h"
#include "game/services/analytics/Analytics.h"

namespace Pelko::HyperCasual {

using Param = Analytics::Param;

namespace {

// Turns the level cycle's calls into analytics events, and errors in the log into lastError_ and
// exception events. OnLevelStart zeroes the level's counters, so what is sent at an end or a fail
// is measured from the latest start. Each level event sent also notes the total play time in
// lastSendTotalPlayTime_. Without a record the level calls do nothing, and an empty level name is
// left out of the event.
std::vector<Param> Named(const std::string& levelName) {
  if (levelName.empty()) return {};
  return {{"level_name", levelName}};
}

// Needs a record, as it reads Record() untested; both callers check saveData_ first.
void AddMetrics(std::vector<Param>& to, const SystemService& system) {
  to.emplace_back("level_time", system.LevelTime());
  to.emplace_back("avg_frame_time", system.AvgFrameTime());
  to.emplace_back("total_play_time", system.Record()->totalPlayTime);
  to.emplace_back("frame_spike", system.CalcFrameSpike());
}

// At most so many pieces of a text at its line breaks, without empty ones; the last one keeps the rest.
std::vector<std::string_view> Lines(std::string_view text, std::size_t most) {
  std::vector<std::string_view> lines;
  while (true) {
    // When only line breaks are left, the search finds nothing and the whole rest is removed,
    // which ends the loop.
    text.remove_prefix(std::min(text.size(), text.find_first_not_of('\n')));
    if (text.empty()) return lines;
    // With most = 2, "a\n\nb\nc" gives "a" and then "b\nc": the last piece takes everything, so
    // nothing remains for another round. The pieces are views, so the text must outlive them.
    const std::size_t length = lines.size() + 1 == most ? text.size() : std::min(text.size(), text.find('\n'));
    lines.push_back(text.substr(0, length));
    text.remove_prefix(length);
  }
}

}  // namespace

// ---- Levels --------------------------------------------------------------------------------------

void SystemService::OnLevelStart(const std::string& levelName, bool sendEvent, bool /*enableOpaqueTexture*/,
                                 bool /*enableDepthTexture*/) {
  if (!saveData_) return;
  // Has to come before the reset below, because levelTime_ still holds the previous level's time
  // here.
  if (levelTime_ >= resolutionSettings.resolutionUpdateTimeThreshold) TryChangeResolution(false);
  levelSpikePowKSum_ = 0;
  levelTime_ = levelFrameTime_ = 0;
  levelFrames_ = 0;

  if (sendEvent) {
    std::vector<Param> parameters = Named(levelName);
    parameters.emplace_back("total_play_time", saveData_->totalPlayTime);
    analytics_->AddEvent(Analytics::EventType::LevelStart, std::move(parameters));
    lastSendTotalPlayTime_ = saveData_->totalPlayTime;
  }
  // Saves even when no event is wanted.
  Save();
}

void SystemService::OnLevelEnd(const std::string& levelName, bool sendEvent) {
  if (!saveData_ || !sendEvent) return;
  std::vector<Param> parameters = Named(levelName);
  AddMetrics(parameters, *this);
  parameters.emplace_back("success", 1);
  analytics_->AddEvent(Analytics::EventType::LevelEnd, std::move(parameters));
  lastSendTotalPlayTime_ = saveData_->totalPlayTime;
}

void SystemService::OnLevelFail(bool sendEvent) { SendLevelMetrics("pk_level_fail", sendEvent); }
void SystemService::OnPastLevelEnd(bool sendEvent) { SendLevelMetrics("pk_past_level_end", sendEvent); }
void SystemService::OnPastLevelFail(bool sendEvent) { SendLevelMetrics("pk_past_level_fail", sendEvent); }

void SystemService::SendLevelMetrics(const char* eventName, bool sendEvent) {
  if (!saveData_ || !sendEvent) return;
  std::vector<Param> parameters;
  AddMetrics(parameters, *this);
  analytics_->AddEvent(eventName, std::move(parameters));
  lastSendTotalPlayTime_ = saveData_->totalPlayTime;
}

double SystemService::AvgFrameTime() const {
  return levelFrames_ > 0 ? static_cast<double>(levelFrameTime_) / levelFrames_ : 0;
}

float SystemService::CalcFrameSpike() const {
  if (levelFrames_ < 1) return 0;
  // A negative sum marks a level with a pause. It must be caught before the root, which would give
  // NaN for it.
  if (levelSpikePowKSum_ < 0) return -1;
  // A power mean: with spikePowK = 4, a single excess of 0.1 s in 100 frames sums to 0.0001, and
  // the fourth root of 0.000001 is about 0.032 s, where a plain average would give 0.001 s.
  return std::pow(levelSpikePowKSum_ / static_cast<float>(levelFrames_), 1 / spikePowK);
}

void SystemService::OnPurchase(const Store::Item& item) {
  if (analytics_) analytics_->AddPurchaseEvent(item.id, item.localizedPrice, item.currencyCode, item.transactionId);
}

// ---- Errors --------------------------------------------------------------------------------------

void SystemService::OnLogReceived(const Log::Line& line) {
  if (line.level < Log::Level::Error) return;
  lastError_ = line.text;
  if (line.level == Log::Level::Exception) OnException(line.text, line.trace);
}

void SystemService::OnException(const std::string& logString, std::string_view stackTrace) {
  std::vector<Param> parameters{{"message", logString}};
  std::string report = logString;
  for (const std::string_view piece : Lines(stackTrace, 8)) {
    // The message is already in the list, so its size numbers the pieces from trace1 up to trace8.
    const std::string name = fmt::format("trace{}", parameters.size());
    report += fmt::format("\n\t{}: {}", name, piece);
    parameters.emplace_back(name, piece);
  }
  // Logged as Error, not Exception, since OnLogReceived would send an Exception line back here
  // without end.
  Log::Error(report);
  analytics_->AddEvent("pk_exception", std::move(parameters));
}

}  // namespace Pelko::HyperCasual
