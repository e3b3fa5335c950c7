/*
 * Looks up the two components a sequence needs on its own object, then runs the sequence's start
 * at once or hangs it on the bound event. Find must have succeeded before BeginOnceBound, which
 * uses bindable unchecked; Hips gives null without a controller or hips.
 */
#include "game/people/bound/BoundPerson.h"

#include "engine/core/Log.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva::Bola {

bool BoundPerson::Find(const Component& sequence) {
  bindable = sequence.Owner().Get<RagdollBindable>();
  controller = sequence.Owner().Get<ActiveRagdoll::ActiveRagdollController>();
  if (bindable && controller) return true;
  Log::Warning(fmt::format("[{}] {}: RagdollBindable / ActiveRagdollController が無いのでシーケンスを中止する",
                           sequence.Type().name, sequence.Owner().Name()),
               &sequence);
  return false;
}

void BoundPerson::BeginOnceBound(Component& sequence, std::function<void()> begin) {
  // Ahead of the check, so that it holds both for somebody already bound and for somebody bound
  // later.
  bindable->SuppressBindPopOnce();
  if (bindable->IsBound())
    begin();
  else
    bindable->BoundEvent().Add(&sequence, std::move(begin));
}

Rigidbody* BoundPerson::Hips() const {
  const auto* hips = controller ? controller->Part(ActiveRagdoll::RagdollPartId::Hips) : nullptr;
  return hips ? hips->body.get() : nullptr;
}

}  // namespace Doduva::Bola
