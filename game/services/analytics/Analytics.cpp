/*
 * Collects events from different threads in a locked queue and hands them on from the one thread
 * that constructed the object. Adding an event also tries to send, but on another thread that
 * attempt returns at once and the event waits for the next TrySend on the main thread. Nothing
 * leaves before Start has supplied both wrappers and the platform has finished initializing. The
 * user properties then go ahead of the queue, which is emptied from its front. Revenue and
 * purchases are also told to the attribution wrapper directly, past the queue.
 */
#include "game/services/analytics/Analytics.h"

#include "engine/core/EnumNames.h"
#include "engine/core/Log.h"
#include "game/services/analytics/AnalyticsSdkWrapper.h"
#include "game/services/analytics/AttributionWrapper.h"
#include "game/services/developers/CpiTestKit.h"

namespace Pelko::HyperCasual {
namespace {

constexpr int LongestText = 99;  // characters

// Counts the bytes that begin a UTF-8 character and stops at the 100th, so a character of several
// bytes isn't split. 100 letters "a" come back as 99 bytes; 99 letters of two bytes each stay
// whole at 198 bytes.
std::string Cut(std::string_view text) {
  int characters = 0;
  for (std::size_t i = 0; i < text.size(); ++i) {
    const bool begins = (static_cast<unsigned char>(text[i]) & 0xC0) != 0x80;  // UTF-8
    if (begins && ++characters > LongestText) return std::string(text.substr(0, i));
  }
  return std::string(text);
}

}  // namespace

// ---- Events --------------------------------------------------------------------------------------

Analytics::Param::Param(std::string name, std::string_view value)
    : valueType(ValueType::String), customName(std::move(name)), stringValue(Cut(value)) {}
Analytics::Param::Param(std::string name, double value)
    : valueType(ValueType::Float), customName(std::move(name)), floatValue(value) {}
Analytics::Param::Param(ParamType type, std::string_view value)
    : type(type), valueType(ValueType::String), stringValue(Cut(value)) {}
Analytics::Param::Param(ParamType type, double value) : type(type), valueType(ValueType::Float), floatValue(value) {}

std::string Analytics::Param::Name() const { return customName.empty() ? Engine::ToText(type) : customName; }
std::string Analytics::Event::Name() const { return type == EventType::Custom ? customName : Engine::ToText(type); }

// An event "tn_play" with the integer throws=3 becomes "Event: tn_play Parameters: throws=3 " and
// a line break; each parameter brings its own trailing space.
std::string Analytics::Event::ToText() const {
  std::string text = fmt::format("Event: {} Parameters: ", Name());
  for (const Param& param : parameters) {
    if (param.valueType == ValueType::Int)
      text += fmt::format("{}={} ", param.Name(), param.intValue);
    else if (param.valueType == ValueType::Float)
      text += fmt::format("{}={} ", param.Name(), param.floatValue);
    else
      text += fmt::format("{}={} ", param.Name(), param.stringValue);
  }
  return text + "\n";
}

// ---- The queue -----------------------------------------------------------------------------------

Analytics::Analytics(CpiTestKit* cpiTestKit) : mainThread_(std::this_thread::get_id()), cpiTestKit_(cpiTestKit) {}
Analytics::~Analytics() = default;

void Analytics::Start(std::shared_ptr<AnalyticsSdkWrapper> analyticsSdk, AttributionWrapper* attribution) {
  analyticsSdk_ = std::move(analyticsSdk);
  attribution_ = attribution;
}

void Analytics::AddEvent(EventType type, std::vector<Param> parameters) { AddEvent(type, {}, std::move(parameters)); }

void Analytics::AddEvent(std::string customEventName, std::vector<Param> parameters) {
  AddEvent(EventType::Custom, std::move(customEventName), std::move(parameters));
}

void Analytics::AddEvent(EventType type, std::string customEventName, std::vector<Param> parameters) {
  if (type != EventType::Custom) customEventName.clear();
  {
    // The lock must be released before TrySend: TryDequeue takes the same mutex, which isn't
    // recursive, so holding it here would block the main thread on itself.
    const std::lock_guard lock(eventQueueLock_);
    eventQueue_.push_back({type, std::move(customEventName), std::move(parameters)});
  }
  TrySend();
}

int Analytics::PendingEventCount() const {
  const std::lock_guard lock(eventQueueLock_);
  return static_cast<int>(eventQueue_.size());
}

// Takes out one event per lock, so that sending happens unlocked and other threads can go on
// adding meanwhile.
std::optional<Analytics::Event> Analytics::TryDequeue() {
  const std::lock_guard lock(eventQueueLock_);
  if (eventQueue_.empty()) return std::nullopt;
  Event event = std::move(eventQueue_.front());
  eventQueue_.pop_front();
  return event;
}

void Analytics::SetUserProperty(std::vector<std::pair<std::string, std::string>> pairs) {
  // Written without a lock, unlike the queue, so this belongs on the main thread, where TrySend
  // reads it.
  userProperty_ = UserProperty{std::move(pairs)};
  TrySend();
}

void Analytics::TrySend() {
  // Must come first: the members checked below have no lock of their own.
  if (std::this_thread::get_id() != mainThread_) return;
  // While the platform is initializing the events stay queued. Once it has finished, even without
  // getting ready, the queue is drained, so that it doesn't grow for the whole run.
  if (!attribution_ || !analyticsSdk_ || analyticsSdk_->Initializing()) return;
  if (userProperty_ && !userPropertySent_) {
    // Set before sending, so an attempt that fails isn't repeated in every frame.
    userPropertySent_ = true;
    if (analyticsSdk_->Ready()) analyticsSdk_->SendUserProperty(*userProperty_);
  }
  while (const std::optional<Event> event = TryDequeue()) Send(*event);
}

// A failure is logged as an error, not as an exception: those are reported as events, which would fail again.
void Analytics::Send(const Event& event) {
  // The event has already left the queue, so one that throws is lost but doesn't stop those behind
  // it. With neither a ready platform nor a test kit it is dropped silently.
  try {
    if (analyticsSdk_->Ready())
      analyticsSdk_->SendEvent(event);
    else if (cpiTestKit_)
      cpiTestKit_->SendEvent(event.Name());
  } catch (const std::exception& exception) {
    Log::Error(fmt::format("Analytics: {} couldn't be sent: {}", event.Name(), exception.what()));
  }
}

// ---- Events of its own ---------------------------------------------------------------------------

void Analytics::AddErrorEvent(std::string_view message) { AddEvent("pk_error", {{"arg", message}}); }

void Analytics::AddRevenueEvent(std::string_view placement, double revenue, const std::string& networkName,
                                const std::string& adUnitId, const std::string& sdkPlacement) {
  AddEvent("pk_revenue", {{"placement", placement}, {"revenue", revenue}});
  // Needs Start to have been called; until then just the queued event is kept.
  if (attribution_) attribution_->SendAdRevenueEvent(revenue, networkName, adUnitId, sdkPlacement);
}

void Analytics::AddPurchaseEvent(const std::string& id, double localizedPrice, const std::string& currencyCode,
                                 const std::string& transactionId) {
  AddEvent("pk_purchase",
           {{"id", id}, {"price", localizedPrice}, {"currency", currencyCode}, {"transaction_id", transactionId}});
  if (attribution_) attribution_->SendPurchaseEvent(localizedPrice, currencyCode, transactionId);
  Log::Info(fmt::format("PurchaseEvent: {} {} {} {}", id, localizedPrice, currencyCode, transactionId));
}

}  // namespace Pelko::HyperCasual
