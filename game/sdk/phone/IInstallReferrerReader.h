// Asks the store, once, from where the app was installed.
#pragma once

#include <optional>
#include <string>

namespace Pelko::HyperCasual {

class IInstallReferrerReader {
 public:
  struct Result {
    std::string error;  // empty when it was read
    std::string json;   // what was read, one object
  };

  virtual ~IInstallReferrerReader() = default;
  virtual std::optional<Result> TryGetResult() = 0;  // nothing while it is still being read
};

}  // namespace Pelko::HyperCasual
