/*
 * Reads a player's drawn values out of a shared list by index and test name. Every typed reader
 * goes through TryGetTestGroupStringValue, which checks that the entry belongs to the test, then
 * falls back on the first candidate and converts the text. A missing list, a bad index or a
 * foreign entry gives no value rather than an error.
 */
#include "game/services/analytics/AbTestValueList.h"

#include <algorithm>
#include <cctype>
#include <charconv>

namespace Pelko::HyperCasual {
namespace {

// The cast is needed because isspace is undefined for negative char values.
bool IsBlank(char c) { return std::isspace(static_cast<unsigned char>(c)) != 0; }

std::string_view Trimmed(std::string_view text) {
  while (!text.empty() && IsBlank(text.front())) text.remove_prefix(1);
  while (!text.empty() && IsBlank(text.back())) text.remove_suffix(1);
  return text;
}

}  // namespace

std::optional<std::string> AbTestValueList::GetTestGroupRawValue(int index) const {
  if (!values_ || index < 0 || index >= static_cast<int>(values_->size())) return std::nullopt;
  return (*values_)[static_cast<std::size_t>(index)];
}

std::optional<std::string> AbTestValueList::TryGetTestGroupStringValue(int index, std::string_view prefix) const {
  const std::optional<std::string> raw = GetTestGroupRawValue(index);
  // For the prefix "LT", "LT_2" gives "2", while "LTV_2" is refused because "_" doesn't follow the
  // prefix. The size check comes first and keeps that index in range. "LT_" gives an empty string,
  // which still counts as drawn.
  if (!raw || raw->size() <= prefix.size() || !raw->starts_with(prefix) || (*raw)[prefix.size()] != '_')
    return std::nullopt;
  return raw->substr(prefix.size() + 1);
}

std::string AbTestValueList::GetTestGroupStringValue(int index, std::string_view prefix,
                                                     std::string defaultValue) const {
  return TryGetTestGroupStringValue(index, prefix).value_or(std::move(defaultValue));
}

bool AbTestValueList::HasTestGroupValue(const AbTestEntry& entry) const {
  return TryGetTestGroupStringValue(entry.index, entry.prefix).has_value();
}

std::optional<std::string> AbTestValueList::GetTestGroupStringValue(const AbTestEntry& entry) const {
  if (auto value = TryGetTestGroupStringValue(entry.index, entry.prefix)) return value;
  return entry.values.empty() ? std::nullopt : std::optional(entry.values.front());
}

bool AbTestValueList::GetTestGroupBoolValue(const AbTestEntry& entry) const {
  // A test made by CreateBool reads as true when nothing was drawn, since its first candidate is
  // "on".
  return ToBool(GetTestGroupStringValue(entry).value_or("")).value_or(false);
}

int AbTestValueList::GetTestGroupIntValue(const AbTestEntry& entry) const {
  return GetTestGroupIntNullableValue(entry).value_or(0);
}

std::optional<int> AbTestValueList::GetTestGroupIntNullableValue(const AbTestEntry& entry) const {
  return ToInt(GetTestGroupStringValue(entry).value_or(""));
}

std::optional<bool> AbTestValueList::ToBool(std::string_view value) {
  std::string lower(value);
  std::transform(lower.begin(), lower.end(), lower.begin(), [](unsigned char letter) { return std::tolower(letter); });
  if (lower == "on") return true;
  if (lower == "off") return false;
  return std::nullopt;
}

std::optional<int> AbTestValueList::ToInt(std::string_view value) {
  std::string_view digits = Trimmed(value);
  // from_chars takes a minus but no plus, so "+5" loses its sign here. "+-5" keeps it and is
  // refused, where stripping would have made it -5.
  if (digits.starts_with('+') && !digits.starts_with("+-")) digits.remove_prefix(1);
  int number = 0;
  const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
  // Empty text and numbers too large for an int set the error; the end check refuses leftovers, as
  // in "12a".
  if (error != std::errc() || end != digits.data() + digits.size()) return std::nullopt;
  return number;
}

}  // namespace Pelko::HyperCasual
