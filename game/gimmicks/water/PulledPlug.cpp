/*
 * Scales the current beside it once the holder is bound; OnDisable removes the handler, which
 * would otherwise outlive its captured this.
 */
#include "game/gimmicks/water/PulledPlug.h"

#include "game/people/bound/RagdollBindable.h"

namespace Doduva {

COMPONENT(PulledPlug);

void PulledPlug::OnStart() {
  if (holder)
    holder->BoundEvent().Add(
        this, [this](Bola::IBindable&) { Owner().Get<WaterCurrent>()->SetExternalScale(strength, size); });
}

void PulledPlug::OnDisable() {
  if (holder) holder->BoundEvent().Remove(this);
}

}  // namespace Doduva
