/*
 * Collects the particle systems in an effect's tree, inactive ones included, whose object name
 * contains "smoke" in upper or lower case; a null effect gives an empty list.
 */
#include "game/flow/SmokeSystems.h"

#include "engine/particles/ParticleSystem.h"

namespace Doduva {

std::vector<ParticleSystem*> SmokeSystems::Of(const SceneObject* fx) {
  if (!fx) return {};
  auto systems = fx->AllInChildren<ParticleSystem>(Search::IncludeInactive);
  std::erase_if(systems, [](const ParticleSystem* system) {
    std::string name = system->Owner().Name();
    // Adding 32 lowers A to Z only: 'S' (83) becomes 's' (115), so "BlackSmoke" is kept.
    std::transform(name.begin(), name.end(), name.begin(), [](char letter) { return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 32) : letter; });
    return name.find("smoke") == name.npos;
  });
  return systems;
}

}  // namespace Doduva
