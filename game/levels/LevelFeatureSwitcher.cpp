/*
 * On start, finds the level above its object and, if that level has the key, hands its lists to
 * GateActivation; otherwise the template stays as it was.
 */
#include "game/levels/LevelFeatureSwitcher.h"

#include "engine/core/Log.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/levels/GateActivation.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFeatureKeys.h"

namespace Doduva {

COMPONENT(LevelFeatureSwitcher);

// Asks the level alone: its keys are a copy of the table's.
void LevelFeatureSwitcher::OnStart() {
  if (!LevelFeatureKeys::IsKnown(featureKey)) Log::Warning(LevelFeatureKeys::WhyNone(featureKey), this);
  const Level* level = Owner().InParents<Level>(Search::IncludeInactive);
  if (!level || !level->IsFeatureOn(featureKey)) return;
  // Set before Open(), so whatever runs during the opening already sees Opened() as true.
  opened_ = true;
  Open();
}

void LevelFeatureSwitcher::Open() {
  GateActivation::Open(activateOnGate, enableOnGate, enableCollidersOnGate, wakeOnGate, deactivateOnGate);
}

}  // namespace Doduva
