/*
 * Has the person's RagdollZapVibration, if there is one, put its bones back at each physics step.
 */
#include "game/elements/electric/RagdollZapVibrationRevert.h"

#include "game/elements/electric/RagdollZapVibration.h"

namespace Doduva::Bola {

COMPONENT(RagdollZapVibrationRevert);

void RagdollZapVibrationRevert::OnPhysicsStep() {
  if (auto* vibration = Owner().Get<RagdollZapVibration>()) vibration->Restore();
}

}  // namespace Doduva::Bola
