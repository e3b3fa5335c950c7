/*
 * Keeps one hold per owner and merges them: starting from Free, any single hold can take a
 * permission away or hide the body, and none can give back what another forbids.
 */
#include "game/people/bound/BodyHold.h"

namespace Doduva::Bola {

void BodyHolds::Put(const Component& owner, BodyHold hold) {
  // Without this an owner's older, stricter hold would go on counting beside the new one.
  Remove(owner);
  holds_.push_back({&owner, hold});
}

void BodyHolds::Remove(const Component& owner) {
  std::erase_if(holds_, [&](const Held& held) { return held.owner == &owner; });
}

bool BodyHolds::ForgetTheGone() {
  return std::erase_if(holds_, [](const Held& held) { return !held.owner; }) > 0;
}

BodyHold BodyHolds::Left(const Component* except) const {
  BodyHold left = BodyHold::Free();
  for (const auto& [owner, hold] : holds_) {
    // Owners that are gone no longer count, even before ForgetTheGone drops their entries.
    if (!owner || owner.get() == except) continue;
    left.stands = left.stands && hold.stands;
    left.struggles = left.struggles && hold.struggles;
    left.straightens = left.straightens && hold.straightens;
    left.animates = left.animates && hold.animates;
    left.drifts = left.drifts && hold.drifts;
    left.hidden = left.hidden || hold.hidden;
  }
  return left;
}

BodyHold BodyHolds::Of(const Component& owner) const {
  const auto found = std::ranges::find_if(holds_, [&](const Held& held) { return held.owner == &owner; });
  return found == holds_.end() ? BodyHold::Free() : found->hold;
}

}  // namespace Doduva::Bola
