/*
 * Finds the clip and the rate parameter of a state by its slot: the controller's own replacements
 * come first, then those of its base, and the state's own value last.
 */
#include "engine/animation/Animator.h"

namespace Engine {
namespace {

const std::string& SlotOf(const AnimatorController::State& state) {
  return state.slot.empty() ? state.name : state.slot;
}

}  // namespace

std::shared_ptr<Clip> AnimatorController::ClipOf(const State& state) const {
  const auto replaced = clips.find(SlotOf(state));
  if (replaced != clips.end()) return replaced->second;
  return base ? base->ClipOf(state) : state.clip;
}

const std::string& AnimatorController::RateOf(const State& state) const {
  const auto replaced = rates.find(SlotOf(state));
  if (replaced != rates.end()) return replaced->second;
  return base ? base->RateOf(state) : state.rate;
}

std::shared_ptr<Clip> AnimatorController::ClipNamed(std::string_view slot) const {
  // Searches the innermost base's states but asks ClipOf from here, so that this controller's
  // replacements count.
  for (const State& state : Base().states)
    if (SlotOf(state) == slot) return ClipOf(state);
  return nullptr;
}

ASSET(AnimatorController);

}  // namespace Engine
