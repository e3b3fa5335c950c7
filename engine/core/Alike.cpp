/*
 * Picks up to five known names to offer in place of one that wasn't found. ButAlike sorts them by
 * Likeness, then moves those whose last part is the same word to the front.
 */
#include "engine/core/Alike.h"

#include <algorithm>
#include <cctype>

#include <fmt/ranges.h>

#include "engine/core/Templates.h"

namespace Engine {

namespace {
// 0..1 of the letters that stand in both in the same order.
float Likeness(std::string_view a, std::string_view b) {
  // Longest common subsequence in a single row: before keeps the previous row's value for
  // common[i], which has already been overwritten.
  std::vector<int> common(b.size() + 1);  // with the letters of a so far, up to each of b
  for (const char letter : a)
    for (int i = 0, before = 0; i < static_cast<int>(b.size()); ++i) {
      const int now = common[i + 1];
      common[i + 1] = std::tolower(letter) == std::tolower(b[i]) ? before + 1 : std::max(common[i], now);
      before = now;
    }
  // gait and gate share g, a and t: 2 * 3 / (4 + 4 + 1) = 0.67. The 1 keeps two empty names from
  // dividing by zero.
  return 2.0f * static_cast<float>(common.back()) / static_cast<float>(a.size() + b.size() + 1);
}
}  // namespace

bool IsSameWord(std::string_view a, std::string_view b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                    [](unsigned char x, unsigned char y) { return std::tolower(x) == std::tolower(y); });
}

std::string ButAlike(std::string_view name, std::vector<std::string> known) {
  constexpr std::size_t most = 5;
  std::sort(known.begin(), known.end());
  known.erase(std::unique(known.begin(), known.end()), known.end());
  std::erase(known, "");
  std::stable_sort(known.begin(), known.end(),
                   [&](const std::string& a, const std::string& b) { return Likeness(name, a) > Likeness(name, b); });
  // Has to come before the cut to five, or the same word in another folder could be lost.
  std::stable_partition(known.begin(), known.end(),
                        [&](const std::string& one) { return IsSameWord(LastPart(name), LastPart(one)); });
  if (known.size() > most) known.resize(most);
  return known.empty() ? "" : fmt::format(", but {}", fmt::join(known, ", "));
}

}  // namespace Engine
