// One A/B test: what it is called and what may be drawn for a player.
#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace Pelko::HyperCasual {

struct AbTestEntry {
  enum class RequiredFeature : int { None = 0, Vibrator = 1 };  // of the device

  int index = 0;                    // place of the drawn value among the stored ones, 0 to 99
  std::string prefix;               // its name, and what the stored value begins with
  std::vector<std::string> values;  // two and more are a running test; one is given to every new player
  RequiredFeature requiredFeature = RequiredFeature::None;

  AbTestEntry(int index, std::string prefix, std::vector<std::string> values,
              RequiredFeature requiredFeature = RequiredFeature::None)
      : index(index), prefix(std::move(prefix)), values(std::move(values)), requiredFeature(requiredFeature) {}
  static AbTestEntry CreateBool(int index, std::string prefix,
                                RequiredFeature requiredFeature = RequiredFeature::None) {
    return {index, std::move(prefix), {"on", "off"}, requiredFeature};
  }
};

// By index; nothing where no test has it.
using AbTestEntries = std::vector<std::optional<AbTestEntry>>;

}  // namespace Pelko::HyperCasual
