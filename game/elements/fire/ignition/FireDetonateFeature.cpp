/*
 * Tells bolas of fire from others and fits a host with an igniter where the feature is on.
 */
#include "game/elements/fire/ignition/FireDetonateFeature.h"

#include "game/elements/BolaElementDefinition.h"
#include "game/elements/fire/ignition/IgniteOnElement.h"

namespace Doduva::Bola {

bool FireDetonateFeature::IsFireBola(const BolaElementDefinition* element) {
  return element && element->kind == BolaElementKind::Fire;
}

IgniteOnElement* FireDetonateFeature::AttachIgniterIfOn(Component* host) {
  if (!host || !ResolveOn(host)) return nullptr;
  // An igniter already there is returned with its settings untouched; only a new one loses its
  // electric trigger.
  if (auto* present = host->Owner().Get<IgniteOnElement>()) return present;
  auto& igniter = host->Owner().Add<IgniteOnElement>();
  igniter.ignitesByElectric = false;
  return &igniter;
}

}  // namespace Doduva::Bola
