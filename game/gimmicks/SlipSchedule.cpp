/*
 * Keeps one due time for each person who stands free on slippery ground, and trips them when it
 * comes. The caller passes in people, floor test and pace on every call; only the map of due times
 * lasts between calls.
 */
#include "game/gimmicks/SlipSchedule.h"

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/gimmicks/rink/RinkFloor.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/RagdollSlipReaction.h"

namespace Doduva {

int SlipSchedule::Step(const People& people, const std::function<bool(Vec3 foot)>& isSlippery, const Pace& pace) {
  const float now = Time::Now();
  int tripped = 0;
  std::erase_if(nextTripAt_, [](const auto& entry) { return !entry.first; });
  for (const auto& person : people) {
    if (!person->Owner().IsActiveInScene() || person->IsBound() || !isSlippery(person->GetHitLine().base)) {
      // Forgetting the time here makes a return to the floor count as new, with the first delay
      // again.
      nextTripAt_.erase(person);
      continue;
    }
    const auto [entry, isNew] = nextTripAt_.try_emplace(person);
    float& next = entry->second;
    if (isNew) {
      next = now + RinkFloor::NextTripDelay(pace.firstDelayMin, pace.firstDelayMax, Random::Value());
    } else if (RinkFloor::IsDue(now, next)) {
      tripped += Bola::RagdollSlipReaction::Trip(person.get(), pace.downSeconds, pace.footKickSpeed,
                                                 Bola::ElementReactionApplier::ClaimFieldEventId());
      // The interval counts from getting up: down for 2 s with a drawn delay of 3 s, the next fall
      // is due in 5 s.
      next = now + std::max(pace.downSeconds, 0.0f) +
             RinkFloor::NextTripDelay(pace.intervalMin, pace.intervalMax, Random::Value());
    }
  }
  return tripped;
}

}  // namespace Doduva
