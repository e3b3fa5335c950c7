// The phone's analytics platform.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <variant>
#include <vector>

namespace Pelko::HyperCasual {

class IAnalyticsSdk {
 public:
  enum class Status : int {
    Available,
    Absent,
    Unavailable
  };  // absent: not part of this app; unavailable: it should work but doesn't

  struct Parameter {
    std::string name;
    std::variant<std::string, double, std::int64_t> value;
  };

  // What the platform itself calls these.
  struct StandardNames {
    std::string appOpen, levelStart, levelEnd;  // events
    std::string levelName, index;               // parameters
  };

  virtual ~IAnalyticsSdk() = default;
  virtual bool IsPresent() const = 0;                                    // part of this app
  virtual void CheckDependencies(std::function<void(Status)> done) = 0;  // told on the main thread, at once or later
  virtual StandardNames Names() const = 0;
  virtual void LogEvent(const std::string& name, const std::vector<Parameter>& parameters) = 0;
  virtual void SetUserProperty(const std::string& key, const std::string& value) = 0;
};

}  // namespace Pelko::HyperCasual
