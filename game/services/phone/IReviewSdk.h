// The store's in-app review service.
#pragma once

#include <memory>
#include <string>

namespace Pelko::HyperCasual {

class IReviewSdk {
 public:
  struct Operation {  // fills itself in while the game runs on
    bool done = false;
    bool failed = false;
    std::string code;  // the error's name, or what the service calls success
  };

  virtual ~IReviewSdk() = default;
  virtual std::shared_ptr<const Operation> RequestReviewFlow() = 0;
  virtual std::shared_ptr<const Operation> LaunchReviewFlow() = 0;  // with what the last request brought
};

}  // namespace Pelko::HyperCasual
