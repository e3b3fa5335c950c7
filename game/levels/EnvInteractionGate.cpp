/*
 * At the start, looks up the level it stands in and, if that level allows it, passes its four
 * lists to GateActivation and then reports the woken bodies to GymMatFloorFeature. Without a level
 * nothing opens.
 */
#include "game/levels/EnvInteractionGate.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/levels/GateActivation.h"
#include "game/levels/Level.h"
#include "game/levels/floor/GymMatFloorFeature.h"

namespace Doduva {

COMPONENT(EnvInteractionGate);

void EnvInteractionGate::OnStart() {
  Level* level = Owner().InParents<Level>(Search::IncludeInactive);
  if (!level || !level->envInteractionsEnabled) return;
  opened_ = true;
  Open();
  GymMatFloorFeature::OnGateOpened(*level, wakeOnGate);
}

// Leaves opened_ alone and tells GymMatFloorFeature nothing; both belong to OnStart.
void EnvInteractionGate::Open() {
  GateActivation::Open(activateOnGate, enableOnGate, enableCollidersOnGate, wakeOnGate);
}

}  // namespace Doduva
