/*
 * Holds a reaction back until the rope is tied. Somebody already bound is watched frame by frame
 * until the winding ends; anybody else triggers it through the bound event.
 */
#include "game/elements/ElementReaction.h"

#include "game/people/bound/RagdollBindable.h"

namespace Doduva::Bola {

void ElementReaction::OnceTied(RagdollBindable& person, std::function<void()> react) {
  // Both ways of waiting are cancelled first, so a later call replaces the earlier one instead of
  // reacting twice.
  Stop(waits_);
  person.BoundEvent().Remove(this);
  if (person.IsBound())
    waits_ = Start(AfterRope(&person, std::move(react)));
  else
    person.BoundEvent().Add(this, std::move(react));
}

Routine ElementReaction::AfterRope(Ref<RagdollBindable> person, std::function<void()> react) {
  while (person && person->IsBeingWound()) co_await NextFrame();
  // The person may have gone while the routine waited.
  if (person) react();
}

}  // namespace Doduva::Bola
