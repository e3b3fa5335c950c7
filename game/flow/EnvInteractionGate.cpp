/*
 * At its start, opens what its lists name, but only below a level that has envInteractionsEnabled;
 * otherwise everything stays as it was. The mat floor is told last, when the gate is already open.
 */
#include "game/flow/EnvInteractionGate.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/flow/GateActivation.h"
#include "game/flow/GymMatFloorFeature.h"
#include "game/flow/Level.h"

namespace Doduva {

COMPONENT(EnvInteractionGate);

void EnvInteractionGate::OnStart() {
  Level* level = Owner().InParents<Level>(Search::IncludeInactive);
  if (!level || !level->envInteractionsEnabled) return;
  opened_ = true;
  Open();
  GymMatFloorFeature::OnGateOpened(*level, wakeOnGate);
}

void EnvInteractionGate::Open() { GateActivation::Open(activateOnGate, enableOnGate, enableCollidersOnGate, wakeOnGate); }

}  // namespace Doduva
