// A tap code that only developers know.
#pragma once

#include <functional>

namespace Pelko {

class IHiddenCommand {
 public:
  virtual ~IHiddenCommand() = default;
  virtual void SetOnMatch(std::function<void()> onMatch) = 0;
};

}  // namespace Pelko
