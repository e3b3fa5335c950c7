#include "game/elements/magnet/MagnetPropGate.h"

#include "engine/physics/Rigidbody.h"
#include "game/levels/GateActivation.h"
#include "game/levels/Level.h"

namespace Doduva::Bola {

COMPONENT(MagnetPropGate);  // waits for a level with more for magnets to pull

void MagnetPropGate::OnStart() {
  const Level* level = Owner().InParents<Level>(Search::IncludeInactive);
  if (!level || !level->magnetPropsEnabled) return;
  opened_ = true;
  GateActivation::Activate(activateOnGate);
  GateActivation::Wake(wakeOnGate);
}

}  // namespace Doduva::Bola
