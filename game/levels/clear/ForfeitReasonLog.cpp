/*
 * Keeps a list with one entry for each target, searched from the front, and boils it down to
 * distinct words on request.
 */
#include "game/levels/clear/ForfeitReasonLog.h"

#include <algorithm>

#include "game/levels/clear/ForfeitReasons.h"
#include "game/throw/targets/IBindable.h"

namespace Doduva::Bola {

void ForfeitReasonLog::Add(IBindable& target, std::string_view reason) {
  const auto isSame = [&](const Entry& entry) { return entry.target == &target; };
  // A target that was removed can be added again, then at the end and with its new reason.
  if (std::none_of(entries_.begin(), entries_.end(), isSame))
    entries_.push_back({&target, std::string(ForfeitReasons::Normalize(reason))});
}

void ForfeitReasonLog::Remove(const IBindable& target) {
  std::erase_if(entries_, [&](const Entry& entry) { return entry.target == &target; });
}

std::vector<std::string> ForfeitReasonLog::Reasons() const {
  std::vector<std::string> reasons;
  // Water, fall, water gives water, fall.
  for (const Entry& entry : entries_)
    if (std::find(reasons.begin(), reasons.end(), entry.reason) == reasons.end()) reasons.push_back(entry.reason);
  return reasons;
}

}  // namespace Doduva::Bola
