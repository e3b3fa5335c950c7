// Sunlight and the light of the sky, for a style or for single levels.
#pragma once

#include <memory>

#include "engine/core/Assets.h"
#include "game/Names.h"

namespace Engine {
class Material;
}

namespace Doduva {

class LevelLightingPreset : public Asset {
 public:
  Color ambientSkyColor = GammaToLinear({0.55f, 0.66f, 0.85f});     // from above; outdoors shadows take this colour
  Color ambientEquatorColor = GammaToLinear({0.62f, 0.62f, 0.6f});  // from the sides
  Color ambientGroundColor = GammaToLinear({0.45f, 0.4f, 0.32f});   // from below
  Color sunColor = GammaToLinear({1, 0.93f, 0.8f});
  float sunIntensity = 1.2f;
  float shadowStrength = 0.7f;  // 0..1
  bool overrideSunRotation = false;
  Vec3 sunEuler{50, -30, 0};         // degrees
  std::shared_ptr<Material> skybox;  // for rooms; the style's unless set
  FIELDS(ambientSkyColor, ambientEquatorColor, ambientGroundColor, sunColor, sunIntensity, shadowStrength,
         overrideSunRotation, sunEuler, skybox)
};

}  // namespace Doduva
