// What was drawn for this player, read test by test. It looks at the hub's own list: a later draw shows through.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "game/services/analytics/AbTestEntry.h"

namespace Pelko::HyperCasual {

class AbTestValueList {
 public:
  using Values =
      std::vector<std::string>;  // each: the test's prefix, "_" and the drawn value; empty where there is none

  AbTestValueList() = default;
  explicit AbTestValueList(std::shared_ptr<const Values> values) : values_(std::move(values)) {}

  std::optional<std::string> GetTestGroupRawValue(int index) const;
  std::optional<std::string> TryGetTestGroupStringValue(int index, std::string_view prefix) const;
  std::string GetTestGroupStringValue(int index, std::string_view prefix, std::string defaultValue) const;

  // Whether anything was drawn. The readers below take the test's first candidate when nothing was.
  bool HasTestGroupValue(const AbTestEntry& entry) const;
  std::optional<std::string> GetTestGroupStringValue(const AbTestEntry& entry) const;  // nothing without candidates
  bool GetTestGroupBoolValue(const AbTestEntry& entry) const;                          // false unless it says "on"
  int GetTestGroupIntValue(const AbTestEntry& entry) const;                            // 0 unless it is a whole number
  std::optional<int> GetTestGroupIntNullableValue(const AbTestEntry& entry) const;

  static std::optional<bool> ToBool(std::string_view value);  // "on" and "off", in any case
  static std::optional<int> ToInt(std::string_view value);

 private:
  std::shared_ptr<const Values> values_;
};

}  // namespace Pelko::HyperCasual
