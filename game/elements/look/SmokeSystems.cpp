/*
 * Collects the particle systems below an object, then drops those whose own object's name does not
 * contain "smoke"; a parent's name does not count.
 */
#include "game/elements/look/SmokeSystems.h"

#include "engine/particles/ParticleSystem.h"
#include "game/NameParts.h"

namespace Doduva {

std::vector<ParticleSystem*> SmokeSystems::Of(const SceneObject* fx) {
  if (!fx) return {};
  auto systems = fx->AllInChildren<ParticleSystem>(Search::IncludeInactive);
  std::erase_if(systems, [](const ParticleSystem* system) { return !NameContains(system->Owner().Name(), "smoke"); });
  return systems;
}

}  // namespace Doduva
