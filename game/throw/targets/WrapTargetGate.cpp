/*
 * Decides whether a rope may wrap a target: a component that isn't active and enabled is refused
 * first, then the target's own gate is asked.
 */
#include "game/throw/targets/WrapTargetGate.h"

#include "engine/core/Component.h"
#include "game/throw/targets/IBindable.h"

namespace Doduva::Bola {

bool WrapTargetGate::Accepts(const IBindable& target) {
  const auto* component = dynamic_cast<const Component*>(&target);
  if (component && !component->IsActiveAndEnabled()) return false;
  const auto* gate = dynamic_cast<const IWrapTargetGate*>(&target);
  return !gate || gate->AcceptsWrap();
}

}  // namespace Doduva::Bola
