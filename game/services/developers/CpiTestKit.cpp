/*
 * Posts small JSON events about a test build to a configured gateway. Whichever comes first,
 * OnStart or an event from a level, runs EnsureStarted, which reads the gateway and the stored
 * record before anything is sent. HasReceiver then guards each event: with an analytics platform
 * present or no address, it is dropped. The record in the preferences keeps the user's id between
 * runs and whether the install referrer has arrived.
 */
#include "game/services/developers/CpiTestKit.h"

#include <algorithm>

#include "engine/core/Assets.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/services/Json.h"
#include "engine/services/Services.h"
#include "game/services/analytics/InstallReferrerWrapper.h"
#include "game/services/phone/IAnalyticsSdk.h"
#include "game/services/phone/PhoneSdks.h"

namespace Pelko::HyperCasual {

COMPONENT(CpiTestKit);

namespace {

constexpr const char* RecordKey = "Pelko.HyperCasual.CpiTestKit.SaveData";
constexpr float LongestFrame = 0.05f;  // s that a frame counts for

// What went wrong, without the address that it names.
std::string WithoutHost(std::string message, std::string_view address) {
  const std::size_t scheme = address.find("//");
  std::string_view host = address.substr(scheme == address.npos ? 0 : scheme + 2);
  host = host.substr(0, host.find_first_of(":/"));
  // An empty host would be found in any message without end, hence the check.
  for (std::size_t at; !host.empty() && (at = message.find(host)) != message.npos;)
    message.replace(at, host.size(), "***");
  return message;
}

}  // namespace

bool CpiTestKit::IsAnalyticsSdkAvailable() { return PhoneSdks::Current().analytics->IsPresent(); }

void CpiTestKit::EnsureStarted() {
  if (started_) return;
  started_ = true;
  mustUseAnalyticsSdk_ = IsAnalyticsSdkAvailable();
  Log::Info(fmt::format("CpiTestKit: mustUseAnalyticsSdk={}", ToText(mustUseAnalyticsSdk_)));

  LoadGateway();

  // A record that is unreadable or has no user id counts as a first start too.
  const bool isFirstStart = !LoadSaveData();
  if (isFirstStart) {
    // Must come before the first event, whose body carries both values.
    saveData_ = {appNamePostfix, Crypto::RandomGuid()};
    SendEventToServer("first_open");
  }
  if (const auto& store = PhoneSdks::Current().installReferrer;
      store && HasReceiver() && !saveData_.sentInstallReferrer)
    installReferrerReader_ = std::make_shared<InstallReferrerWrapper>(store);
  SendEventToServer("session_start");
  if (isFirstStart) Save();
}

void CpiTestKit::LoadGateway() {
  const std::string text = Assets::Text("Pelko/Gateway.json");
  try {
    if (!text.empty()) Json::FromText(text, gateway_);
  } catch (const std::exception&) {  // its message may hold a part of the text
    Log::Error("CpiTestKit: Pelko/Gateway.json can't be read");
  }
}

bool CpiTestKit::LoadSaveData() {
  const std::string text = Preferences::GetString(RecordKey);
  if (text.empty()) return false;
  try {
    Json::FromText(text, saveData_);
  } catch (const std::exception& exception) {
    Log::Error(fmt::format("CpiTestKit: the stored record can't be read and is made anew: {}", exception.what()));
    return false;
  }
  return !saveData_.userId.empty();
}

void CpiTestKit::Save() {
  Preferences::SetString(RecordKey, Json::ToText(saveData_));
  Preferences::Save();
}

void CpiTestKit::OnFrame() {
  // A stall of 2 s adds only 0.05 s, so loading hardly counts as engagement.
  time_ += std::min(Time::RealDelta(), LongestFrame);
  if (time_ >= engagementEventInterval) {
    SendEventToServer("engagement");
    // Subtracting instead of zeroing carries the rest over: 30.02 s leaves 0.02 s.
    time_ -= engagementEventInterval;
  }
  PollInstallReferrer();
}

// After an error, and until the gateway has taken it, it is read again when the app next starts.
void CpiTestKit::PollInstallReferrer() {
  if (!installReferrerReader_) return;
  const auto result = installReferrerReader_->TryGetResult();
  if (!result) return;
  // Dropped whatever the result is, so one run reports it at most once.
  installReferrerReader_.reset();
  if (!result->error.empty()) return;
  // The answer may come after this component is gone, so it is held by a Ref and checked.
  SendEventToServer("install_referrer", Json::ToText(*result), [self = Ref<CpiTestKit>(this)] {
    if (!self) return;
    self->saveData_.sentInstallReferrer = true;
    self->Save();
  });
}

void CpiTestKit::OnLevelStart() { SendEvent("level_start"); }

void CpiTestKit::OnLevelEnd(bool justLooped) {
  SendEvent("level_end");
  if (justLooped) SendEvent("level_loop");
}

void CpiTestKit::SendEvent(const std::string& key) {
  EnsureStarted();
  SendEventToServer(key);
}

void CpiTestKit::SendEventToServer(const std::string& eventName, const std::string& parameterJson,
                                   std::function<void()> onTaken) {
  if (!HasReceiver()) return;
  // Taken from the record, not the field: "Game" with the stored postfix "b" is sent as "Game_b".
  const std::string postfix = saveData_.appNamePostfix.empty() ? "" : "_" + saveData_.appNamePostfix;
  const EventBody body{saveData_.userId, Device::ProductName() + postfix, eventName, parameterJson};
  PhoneSdks::Current().post(gateway_.address + "/send-event", Json::ToText(body),
                            {{"Content-Type", "application/json"}, {"x-api-key", gateway_.apiKey}},
                            [address = gateway_.address, onTaken = std::move(onTaken)](const Http::Result& result) {
                              if (result.ok && onTaken) onTaken();
                              if (result.ok) return;
                              // Without an HTTP status only the result's text tells the cause, and
                              // that may name the host.
                              const std::string error =
                                  result.status ? fmt::format("HTTP {}", result.status) : result.text;
                              Log::Error("Error: " + WithoutHost(error, address));
                            });
}

}  // namespace Pelko::HyperCasual
