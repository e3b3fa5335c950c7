/*
 * Collects the tests a game declares and lays them out by index for drawing. CreateEntries calls
 * the game's OnCreateEntries, whose Set calls end in Add, and then builds the table from entries_.
 * Mistakes in the declarations are logged and don't stop the rest, except an index over the limit,
 * which empties the table.
 */
#include "game/services/analytics/AbTestsBase.h"

#include <algorithm>
#include <stdexcept>

#include "engine/core/Log.h"

namespace Pelko::HyperCasual {

constexpr int IndexLimit = 100;

AbTestEntries AbTestsBase::CreateEntries() {
  entries_.clear();
  // Must come before OnCreateEntries, because Add refuses every test while this is false.
  created_ = true;
  OnCreateEntries();

  int highest = -1;
  for (const AbTestEntry& entry : entries_) highest = std::max(highest, entry.index);
  if (highest >= IndexLimit) {
    Log::Exception(std::logic_error("AB Test index over 100. BUG!"));
    // One index of 100 or more leaves the returned table empty, so no test at all is drawn. The
    // declared entries remain readable by name.
    highest = -1;
  }

  // Of several tests with one index a running one is drawn, not one with a single candidate.
  AbTestEntries byIndex(static_cast<std::size_t>(highest + 1));
  for (const AbTestEntry& entry : entries_) {
    if (entry.index < 0 || entry.index > highest) continue;
    std::optional<AbTestEntry>& place = byIndex[static_cast<std::size_t>(entry.index)];
    // If {"0"} holds index 3, a later {"a", "b"} replaces it. Of two running tests the first stays
    // and the clash is logged; a later single candidate is dropped silently.
    if (!place || place->values.size() < 2) {
      place = entry;
    } else if (entry.values.size() >= 2) {
      Log::Exception(std::logic_error(fmt::format("AB Test Index Duplication: {}: {} and {} values:{}", entry.index,
                                                  place->prefix, entry.prefix, entry.values.size())));
    }
  }

  std::string active = "[Active AB Tests]";
  for (std::size_t i = 0; i < byIndex.size(); ++i)
    active += fmt::format("\n{}\t{}", i, byIndex[i] ? byIndex[i]->prefix : "");
  Log::Info(active);
  return byIndex;
}

void AbTestsBase::Add(std::optional<int> index, const std::string& prefix, std::vector<std::string> values,
                      AbTestEntry::RequiredFeature requiredFeature) {
  // The first problem that applies is the one logged. Names have to be unique because Entry finds
  // tests by name alone.
  const char* problem = !created_       ? "is set before the tests are created"
                        : !index        ? "isn't among the test groups"
                        : Entry(prefix) ? "is there already"
                                        : nullptr;
  if (problem) return Log::Exception(std::invalid_argument(fmt::format("AB Test \"{}\" {}", prefix, problem)));
  entries_.emplace_back(*index, prefix, std::move(values), requiredFeature);
}

const AbTestEntry* AbTestsBase::Entry(std::string_view prefix) const {
  const auto found =
      std::find_if(entries_.begin(), entries_.end(), [&](const AbTestEntry& entry) { return entry.prefix == prefix; });
  // The pointer leads into entries_, so it holds only until a test is added or the entries are
  // created anew.
  return found == entries_.end() ? nullptr : &*found;
}

std::optional<std::string> AbTestsBase::GetDefaultValue(std::string_view prefix) const {
  const AbTestEntry* entry = Entry(prefix);
  if (!entry || entry->values.empty()) return std::nullopt;
  return entry->values.front();
}

}  // namespace Pelko::HyperCasual
