// Footsteps of all people, "EnemyFootstepSettings". Lengths and speeds are those of a person of scale 1.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Assets.h"
#include "game/Names.h"
#include "game/sound/steps/FootSurface.h"

namespace Engine {
class AudioClip;
class Material;
}  // namespace Engine

namespace Doduva {

class EnemyFootstepSettings : public Asset {
 public:
  using Clips = std::vector<std::shared_ptr<AudioClip>>;
  using Materials = std::vector<std::shared_ptr<Material>>;
  struct NameRule {
    std::string contains;  // a part of the material's name, in any case
    FootSurface surface = FootSurface::Asphalt;
    FIELDS(contains, surface)
  };

  Clips grassClips, shoeClips, asphaltClips;
  Materials grassMaterials, shoeMaterials, asphaltMaterials;
  std::vector<NameRule> nameRules;  // of materials in none of the lists; the first that fits counts
  FootSurface fallback = FootSurface::Asphalt;

  float volume = 0.35f;
  float grassVolumeScale = 1, shoeVolumeScale = 1, asphaltVolumeScale = 1;  // 0..2
  float pitchJitter = 0.05f;
  float minGlobalInterval = 0.06f;  // real seconds between two steps, whoever makes them
  int maxConcurrent = 4;            // steps that sound at once

  float stanceMargin = 0.04f;       // m over its lowest place at which a foot may be down
  float liftHysteresis = 0.02f;     // m that it must rise above that before its next step
  float contactHeight = 0.2f;       // m over the person's root above which nobody treads
  float stanceCreep = 0.05f;        // m/s at which the lowest place follows a foot that stays higher
  float settleSpeed = 0.08f;        // m/s downward: a slower foot has landed
  float minFootInterval = 0.15f;    // s between two steps of one foot
  float minLocomotionSpeed = 0.1f;  // m/s; slower people stand
  float fallenHipsDrop = 0.35f;     // m that the hips of somebody who lies are below those of the animation
  FIELDS(grassClips, shoeClips, asphaltClips, grassMaterials, shoeMaterials, asphaltMaterials, nameRules, fallback,
         volume, grassVolumeScale, shoeVolumeScale, asphaltVolumeScale, pitchJitter, minGlobalInterval, maxConcurrent,
         stanceMargin, liftHysteresis, contactHeight, stanceCreep, settleSpeed, minFootInterval, minLocomotionSpeed,
         fallenHipsDrop)

  const Clips& ClipsFor(FootSurface surface) const;
  float VolumeFor(FootSurface surface) const;
  FootSurface Classify(const Material* material) const;  // of a floor; null: the fallback
  static FootSurface ClassifyByName(std::string_view name, const std::vector<NameRule>& rules, FootSurface fallback);
};

}  // namespace Doduva
