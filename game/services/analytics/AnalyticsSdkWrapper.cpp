/*
 * Translates events, parameters and user properties into calls on the phone's analytics platform.
 * The constructor starts a dependency check whose answer arrives through a callback and settles
 * the two flags that Analytics reads before it sends. Standard events and parameters take the
 * platform's own names, custom ones keep theirs, and whatever ends up without a name is left out.
 */
#include "game/services/analytics/AnalyticsSdkWrapper.h"

#include <algorithm>
#include <stdexcept>

#include "engine/core/EnumNames.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "game/services/phone/PhoneSdks.h"

namespace Pelko::HyperCasual {

namespace {
constexpr int LongestKey = 24, LongestValue = 36;  // characters of a user property

int Characters(const std::string& text) {  // of UTF-8
  return static_cast<int>(
      std::count_if(text.begin(), text.end(), [](char c) { return (static_cast<unsigned char>(c) & 0xC0) != 0x80; }));
}
}  // namespace

AnalyticsSdkWrapper::AnalyticsSdkWrapper(bool isDummy) : sdk_(PhoneSdks::Current().analytics) {
  // A dummy is neither initializing nor ready, so Analytics doesn't wait for it and its events go
  // to the test kit, if there is one.
  if (isDummy) return;
  // Set before the check starts: if the answer came during the call, setting it afterwards would
  // leave the queue waiting for good. The callback holds the shared state instead of the wrapper,
  // so a late answer still has somewhere to write.
  state_->initializing = true;
  try {
    sdk_->CheckDependencies([state = state_](IAnalyticsSdk::Status status) { OnDependenciesChecked(*state, status); });
  } catch (const std::exception& exception) {
    Log::Exception(exception);
    // Without this a failed check would hold back the events for the rest of the run.
    state_->initializing = false;
  }
}

void AnalyticsSdkWrapper::OnDependenciesChecked(State& state, IAnalyticsSdk::Status status) {
  const std::string told = fmt::format("AnalyticsSdkWrapper: {:.2f}s {}", Time::RealNow(), Engine::ToText(status));
  if (status == IAnalyticsSdk::Status::Unavailable)
    Log::Error(told);
  else
    Log::Info(told);
  state.initializing = false;
  // A status that is neither Available nor Unavailable is logged as mere information, yet leaves
  // the platform unready too.
  state.ready = status == IAnalyticsSdk::Status::Available;
}

void AnalyticsSdkWrapper::SendEvent(const Analytics::Event& event) {
  using Type = Analytics::EventType;
  // Kept in a local because name below is a reference into it, or into the event.
  const IAnalyticsSdk::StandardNames names = sdk_->Names();
  const std::string& name = event.type == Type::AppOpen      ? names.appOpen
                            : event.type == Type::LevelStart ? names.levelStart
                            : event.type == Type::LevelEnd   ? names.levelEnd
                                                             : event.customName;
  if (name.empty()) return;

  std::vector<IAnalyticsSdk::Parameter> parameters;
  for (const Analytics::Param& param : event.parameters)
    if (auto converted = CreateSdkParameter(param)) parameters.push_back(std::move(*converted));
  sdk_->LogEvent(name, parameters);
}

// Gives nothing for a parameter without a name or of Boolean type; SendEvent then leaves it out
// and still sends the rest.
std::optional<IAnalyticsSdk::Parameter> AnalyticsSdkWrapper::CreateSdkParameter(const Analytics::Param& param) const {
  const std::string name = param.type == Analytics::ParamType::Index       ? sdk_->Names().index
                           : param.type == Analytics::ParamType::LevelName ? sdk_->Names().levelName
                                                                           : param.customName;
  if (name.empty()) return std::nullopt;
  switch (param.valueType) {
    case Analytics::ValueType::String:
      return IAnalyticsSdk::Parameter{name, param.stringValue};
    case Analytics::ValueType::Float:
      return IAnalyticsSdk::Parameter{name, param.floatValue};
    case Analytics::ValueType::Int:
      return IAnalyticsSdk::Parameter{name, param.intValue};
    case Analytics::ValueType::Boolean:
      break;
  }
  return std::nullopt;
}

// One that can't be set doesn't keep the others back.
void AnalyticsSdkWrapper::SendUserProperty(const Analytics::UserProperty& userProperty) {
  for (const auto& [key, value] : userProperty.pairs) {
    try {
      SetUserProperty(key, value);
    } catch (const std::exception& exception) {
      Log::Error(fmt::format("AnalyticsSdkWrapper: {}", exception.what()));
    }
  }
}

// Throws instead of cutting: a key of 24 characters passes, one of 25 is refused. SendUserProperty
// catches it for each pair. Lengths count characters, so a letter of two bytes is one.
void AnalyticsSdkWrapper::SetUserProperty(const std::string& key, const std::string& value) {
  if (Characters(key) > LongestKey)
    throw std::invalid_argument(fmt::format("user property: too long key. key={} value={}", key, value));
  if (Characters(value) > LongestValue)
    throw std::invalid_argument(fmt::format("user property: too long value. key={} value={}", key, value));
  sdk_->SetUserProperty(key, value);
}

}  // namespace Pelko::HyperCasual
