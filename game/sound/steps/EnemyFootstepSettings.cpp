/*
 * Answers which clips, which volume and which surface belong to a footstep. Classify turns a
 * floor's material into a surface, by the lists first and by name rules second; ClipsFor and
 * VolumeFor then take that surface.
 */
#include "game/sound/steps/EnemyFootstepSettings.h"

#include "engine/picture/Material.h"
#include "engine/sound/Sound.h"
#include "game/NameParts.h"

namespace Doduva {

ASSET(EnemyFootstepSettings);

// Whatever is neither grass nor shoe gets the asphalt clips.
const EnemyFootstepSettings::Clips& EnemyFootstepSettings::ClipsFor(FootSurface surface) const {
  return surface == FootSurface::Grass ? grassClips : surface == FootSurface::Shoe ? shoeClips : asphaltClips;
}

float EnemyFootstepSettings::VolumeFor(FootSurface surface) const {
  const float scale = surface == FootSurface::Grass  ? grassVolumeScale
                      : surface == FootSurface::Shoe ? shoeVolumeScale
                                                     : asphaltVolumeScale;
  // Clamped after multiplying: a scale of 2 turns 0.35 into 0.7, but 0.8 into 1 rather than 1.6.
  return Clamp01(scale * volume);
}

FootSurface EnemyFootstepSettings::Classify(const Material* material) const {
  if (!material) return fallback;
  const auto holds = [&](const Materials& list) {
    // Compares the objects, not their names, so a copy of a listed material falls through to the
    // name rules.
    return std::any_of(list.begin(), list.end(), [&](const auto& one) { return one.get() == material; });
  };
  if (holds(grassMaterials)) return FootSurface::Grass;
  if (holds(shoeMaterials)) return FootSurface::Shoe;
  if (holds(asphaltMaterials)) return FootSurface::Asphalt;
  return ClassifyByName(material->name, nameRules, fallback);
}

FootSurface EnemyFootstepSettings::ClassifyByName(std::string_view name, const std::vector<NameRule>& rules,
                                                  FootSurface fallback) {
  // The first fitting rule wins, so narrow ones belong before broad ones.
  for (const NameRule& rule : rules)
    if (NameContains(name, rule.contains)) return rule.surface;
  return fallback;
}

}  // namespace Doduva
