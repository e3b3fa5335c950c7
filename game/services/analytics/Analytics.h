// The one way for events about play to leave the game.
//
//   Main::Analytics()->AddEvent("tn_play", {{"level", levelName}, {"throws", 3}, {"seconds", 12.5}});
//
// Events are kept in their order until the phone's platforms have started, and are handed on by the main thread alone.
#pragma once

#include <concepts>
#include <cstdint>
#include <deque>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <thread>
#include <utility>
#include <vector>

#include "engine/core/Object.h"
#include "game/services/Names.h"

namespace Pelko::HyperCasual {

class AnalyticsSdkWrapper;
class AttributionWrapper;
class CpiTestKit;

class Analytics {
 public:
  enum class EventType : int { AppOpen = 0, LevelStart = 1, LevelEnd = 2, Custom = 3 };
  enum class ParamType : int { LevelName = 0, Index = 1, Custom = 2 };  // the first two are the platform's own
  enum class ValueType : int { Int = 0, Float = 1, String = 2, Boolean = 3 };

  // One named value. Texts are cut to 99 characters.
  struct Param {
    ParamType type = ParamType::Custom;
    ValueType valueType = ValueType::Int;
    std::string customName;  // of a custom one
    std::int64_t intValue = 0;
    double floatValue = 0;
    std::string stringValue;

    Param(std::string name, std::string_view value);
    Param(std::string name, double value);
    template <std::integral T>
    requires(!std::same_as<T, bool>) Param(std::string name, T value)
        : customName(std::move(name)), intValue(static_cast<std::int64_t>(value)) {}
    Param(ParamType type, std::string_view value);
    Param(ParamType type, double value);
    template <std::integral T>
    requires(!std::same_as<T, bool>) Param(ParamType type, T value)
        : type(type), intValue(static_cast<std::int64_t>(value)) {}
    template <std::same_as<bool> T>
    Param(std::string name, T value) = delete;  // say 0 or 1
    template <std::same_as<bool> T>
    Param(ParamType type, T value) = delete;

    std::string Name() const;  // its custom name, else that of its type
  };

  struct Event {
    EventType type = EventType::Custom;
    std::string customName;  // of a custom one
    std::vector<Param> parameters;

    std::string Name() const;  // its custom name, else that of its type
    std::string ToText() const;
  };

  // What is known of the player, told to the platform before the first event.
  struct UserProperty {
    std::vector<std::pair<std::string, std::string>> pairs;
  };

  // The calling thread is the one that hands events on. Without a platform they go to the test kit, by name alone.
  explicit Analytics(CpiTestKit* cpiTestKit = nullptr);
  ~Analytics();

  void Start(std::shared_ptr<AnalyticsSdkWrapper> analyticsSdk, AttributionWrapper* attribution);

  // From any thread.
  void AddEvent(EventType type, std::vector<Param> parameters = {});
  void AddEvent(EventType type, std::string customEventName, std::vector<Param> parameters);
  void AddEvent(std::string customEventName, std::vector<Param> parameters = {});
  void AddErrorEvent(std::string_view message);
  int PendingEventCount() const;

  void AddRevenueEvent(std::string_view placement, double revenue, const std::string& networkName,
                       const std::string& adUnitId, const std::string& sdkPlacement);
  void AddPurchaseEvent(const std::string& id, double localizedPrice, const std::string& currencyCode,
                        const std::string& transactionId);

  void SetUserProperty(std::vector<std::pair<std::string, std::string>> pairs);
  void TrySend();  // all that waits, once the platforms have started; in every frame

 private:
  std::optional<Event> TryDequeue();
  void Send(const Event& event);

  std::deque<Event> eventQueue_;
  mutable std::mutex eventQueueLock_;
  const std::thread::id mainThread_;
  std::optional<UserProperty> userProperty_;
  bool userPropertySent_ = false;
  std::shared_ptr<AnalyticsSdkWrapper> analyticsSdk_;
  Ref<AttributionWrapper> attribution_;
  Ref<CpiTestKit> cpiTestKit_;
};

}  // namespace Pelko::HyperCasual
