// The look of whole levels: sky, light, fog and glow, and the materials of people, ground and bola. A level takes one
// with "visualStyleOverride"; docs/looks.md shows them all.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Assets.h"
#include "engine/picture/Camera.h"
#include "game/Names.h"

namespace Doduva {

class LevelLightingPreset;
class VolumeProfile;

struct GroundTextureSwap {
  std::shared_ptr<Material> from, to;
  FIELDS(from, to)
};

class VisualStyleDefinition : public Asset {
 public:
  std::string styleName;  // for the log

  // In place of the level's own, which stay where one isn't set.
  std::shared_ptr<Material> enemyMaterial;            // of everything that people wear and are
  std::shared_ptr<Material> groundMaterial;           // of objects named "Env_Ground"
  std::vector<GroundTextureSwap> groundTextureSwaps;  // in levels with the key "ConcreteFloor"
  std::shared_ptr<Material> ropeMaterial, ropeBoundMaterial, weightMaterial;
  std::shared_ptr<Material> previewLineMaterial;

  std::shared_ptr<Material> skyboxMaterial;
  std::shared_ptr<LevelLightingPreset> lighting;  // of all levels that have none in the lighting table
  bool overrideAmbient = false;                   // one even light from all sides; where no preset lights the level
  Color ambientColor{0, 0, 0};

  bool overrideFog = false;  // where the level has no fog of its own
  bool fogEnabled = false;
  FogKind fogMode = FogKind::ExponentialSquared;
  Color fogColor = GammaToLinear({0.5f, 0.5f, 0.5f});
  float fogDensity = 0.01f;                          // of the exponential kinds
  float fogStartDistance = 0, fogEndDistance = 300;  // m, of the linear kind

  bool enablePostProcessing = false;  // glow and colours above 1
  std::shared_ptr<VolumeProfile> volumeProfile;
  bool enableSsao = false;  // soft shade in corners

  bool overrideLight = false;  // of the sun, where no preset lights the level
  float lightIntensity = 1;
  Color lightColor;

  FIELDS(styleName, enemyMaterial, groundMaterial, groundTextureSwaps, ropeMaterial, ropeBoundMaterial, weightMaterial,
         previewLineMaterial, skyboxMaterial, lighting, overrideAmbient, ambientColor, overrideFog, fogEnabled, fogMode,
         fogColor, fogDensity, fogStartDistance, fogEndDistance, enablePostProcessing, volumeProfile, enableSsao,
         overrideLight, lightIntensity, lightColor)
};

}  // namespace Doduva
