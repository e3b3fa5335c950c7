// How the bolas of an element look and sound, from the drag line to the bind.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Engine {
class AudioClip;
class Material;
}  // namespace Engine
namespace Doduva {
class VisualStyleDefinition;
}

namespace Doduva::Bola {

class BolaElectricLookProfile;
class BolaFireLookProfile;
class BolaIceLookProfile;
class BolaWaterLookProfile;

struct LookTuning {
  // ---- Drag line, rope and weights; a look profile goes before them
  std::shared_ptr<Material> previewLineMaterial;
  std::shared_ptr<Material> ropeMaterial;
  std::shared_ptr<Material> ropeBoundMaterial;  // drawn nearer
  std::shared_ptr<Material> weightMaterial;
  bool overrideWeightEmission = false;  // the weights pulse in this colour after the bind
  Color weightEmissionColor;
  std::shared_ptr<BolaElectricLookProfile> electricLookV2;  // each behind a feature key of its own
  std::shared_ptr<BolaFireLookProfile> fireLookV2;
  std::shared_ptr<BolaWaterLookProfile> waterLookV2;
  std::shared_ptr<BolaIceLookProfile> iceLookV2;
  std::shared_ptr<VisualStyleDefinition> rangeVisualStyle;  // of shooting range and offer while it is chosen there

  // ---- On each flying weight
  Ref<SceneObject> weightFlightFxPrefab;  // simulates in the world's space, or it spins along
  float weightFlightFxScale = 1;
  float weightLightIntensity = 0;  // 0: no light
  float weightLightRange = 3;      // m
  Color weightLightColor{1, 0.55f, 0.2f};

  // ---- At the end of the wrap
  Ref<SceneObject> bindFxPrefab;
  float bindFxLifetime = 1.5f;  // s
  float bindFxScale = 1;
  std::shared_ptr<AudioClip> bindSe;  // unless there are variants, of which one is heard; once for each throw
  std::vector<std::shared_ptr<AudioClip>> bindSeVariants;
  float bindSeVolume = 1;

  // ---- Smoke of those who were shocked or have burnt
  Ref<SceneObject> smokePrefab;  // loops until it is stopped
  float smokeScale = 0.4f;
  float smokeLingerSeconds = 2.5f;  // that any stopped effect still has for its last particles
  FIELDS(previewLineMaterial, ropeMaterial, ropeBoundMaterial, weightMaterial, overrideWeightEmission,
         weightEmissionColor, electricLookV2, fireLookV2, waterLookV2, iceLookV2, rangeVisualStyle,
         weightFlightFxPrefab, weightFlightFxScale, weightLightIntensity, weightLightRange, weightLightColor,
         bindFxPrefab, bindFxLifetime, bindFxScale, bindSe, bindSeVariants, bindSeVolume, smokePrefab, smokeScale,
         smokeLingerSeconds)
};

}  // namespace Doduva::Bola
