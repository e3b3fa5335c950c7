/*
 * Counts events in a state that lasts for the run, and settles for each coming throw whether it
 * carries an element. The Notify functions raise a counter and may drop the settled answer;
 * PeekNextShot works out a new one on the next question and keeps it in the same state.
 * CaptureState and RestoreState copy that state whole, but not the random stream, so numbers drawn
 * in between stay drawn.
 */
#include "game/elements/BolaElementGrant.h"

#include <algorithm>
#include <optional>

#include "engine/base/Random.h"
#include "engine/core/PerRun.h"
#include "game/elements/BolaElementGrantMath.h"
#include "game/rope/RareRopeMath.h"

namespace Doduva::Bola {

namespace {

PerRun<BolaElementGrant::Snapshot> state;
PerRun<std::optional<RandomStream>> chance;

std::size_t SlotOf(BolaGrantTrigger trigger) {
  const auto slot = static_cast<std::size_t>(trigger);
  // A trigger outside the slots, negative ones included, shares slot 0 with None.
  return slot < BolaElementGrant::TriggerSlots ? slot : 0;
}

void ForgetPending() {
  state->pendingResolved = state->pendingGranted = false;
  state->pendingPolicy = nullptr;
  state->pendingElement = nullptr;
}

// What is due stays due, whatever else is counted before the throw.
void Count(BolaGrantTrigger trigger) {
  ++state->counts[SlotOf(trigger)];
  // A shot uses up the answer, yes or no. A bind or reward drops only a no, since the new count
  // may turn it into a yes.
  if (trigger == BolaGrantTrigger::ShotCount || !state->pendingGranted) ForgetPending();
}

}  // namespace

void BolaElementGrant::NotifyShotLaunched() { Count(BolaGrantTrigger::ShotCount); }
void BolaElementGrant::NotifyBind() { Count(BolaGrantTrigger::BindCount); }
void BolaElementGrant::NotifyReward() { Count(BolaGrantTrigger::Reward); }
int BolaElementGrant::CountOf(BolaGrantTrigger trigger) { return state->counts[SlotOf(trigger)]; }
BolaElementGrant::Snapshot BolaElementGrant::CaptureState() { return *state; }
void BolaElementGrant::RestoreState(const Snapshot& snapshot) { *state = snapshot; }
void BolaElementGrant::SetRandomForTest(RandomStream random) { *chance = random; }

BolaElementGrant::Element BolaElementGrant::PeekNextShot(const Policy& policy, const Element& usual) {
  if (!policy || policy->trigger == BolaGrantTrigger::None) return usual;
  // Settling a grant moves the due count on, so working it out again could turn a granted throw
  // into a plain one. Another policy gets an answer of its own.
  if (state->pendingResolved && state->pendingPolicy == policy) return state->pendingElement;

  if (!*chance) chance->emplace(Random::ClockSeed());
  const auto interval = [&] {
    return Sim::RareRopeMath::RollInterval(policy->intervalMin, policy->intervalMax, **chance);
  };
  const int count = CountOf(policy->trigger);
  int& next = state->nexts[SlotOf(policy->trigger)];
  if (next < 1) next = count + interval();
  const int longest = std::max({policy->intervalMin, policy->intervalMax, 1});
  // With intervals of 5 to 9, a count of 10 and a due count of 40, the grant comes forward to 19.
  next = std::min(next, count + longest);  // it may have been drawn in another level

  const int units = BolaElementGrantMath::PendingUnits(policy->trigger, count);
  state->pendingResolved = true;
  state->pendingPolicy = policy;
  state->pendingGranted = BolaElementGrantMath::IsGranted(units, next);
  // Without a grant the throw is plain, even if the level has a usual element.
  state->pendingElement = nullptr;
  if (state->pendingGranted) {
    state->pendingElement = BolaElementGrantMath::PickElement(policy->candidates, policy->weights, usual, **chance);
    // Counted from this throw, not from when the grant was due: due at 5 but asked at 7, an
    // interval of 6 gives 13.
    next = units + interval();
  }
  return state->pendingElement;
}

}  // namespace Doduva::Bola
