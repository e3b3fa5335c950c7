// One element: everything that its bolas look like and do. Whatever is unset stays as it is for plain bolas.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Assets.h"
#include "engine/picture/Material.h"
#include "game/Names.h"
#include "game/elements/BolaElementKind.h"

namespace Engine {
class AudioClip;
}

namespace Doduva::Bola {

class BolaElectricLookProfile;
class BolaFireLookProfile;
class BolaIceLookProfile;
class BolaWaterLookProfile;
class BolaWindLookProfile;

class BolaElementDefinition : public Asset {
 public:
  BolaElementKind kind = BolaElementKind::None;

  // ---- Drag line, rope and weights; a look profile goes before them
  std::shared_ptr<Material> previewLineMaterial;
  std::shared_ptr<Material> ropeMaterial;
  std::shared_ptr<Material> ropeBoundMaterial;  // drawn nearer
  std::shared_ptr<Material> weightMaterial;
  bool overrideWeightEmission = false;          // the weights pulse in this colour after the bind
  Color weightEmissionColor;

  // ---- Newer looks, each behind a feature key of its own
  std::shared_ptr<BolaElectricLookProfile> electricLookV2;
  std::shared_ptr<BolaFireLookProfile> fireLookV2;
  std::shared_ptr<BolaWaterLookProfile> waterLookV2;
  std::shared_ptr<BolaIceLookProfile> iceLookV2;
  std::shared_ptr<BolaWindLookProfile> windWhirlLookV2;

  // ---- On each flying weight
  Ref<SceneObject> weightFlightFxPrefab;  // simulates in the world's space, or it spins along
  float weightFlightFxScale = 1;
  float weightLightIntensity = 0;         // 0: no light
  float weightLightRange = 3;             // m
  Color weightLightColor{1, 0.55f, 0.2f, 1};
  float smokeLingerSeconds = 2.5f;        // that a stopped effect still has for its last particles

  // ---- Where WindWhirlVisual is on
  std::shared_ptr<Material> windWhirlPreviewLineMaterial;
  std::shared_ptr<Material> windWhirlRopeMaterial;
  std::shared_ptr<Material> windWhirlRopeBoundMaterial;  // the flying rope's unless set
  Ref<SceneObject> windWhirlWeightFxPrefab;
  float windWhirlWeightFxScale = 0;       // 0: weightFlightFxScale

  // ---- At the end of the wrap
  bool convulsionEnabled = false;         // bound people convulse for a while,
  bool convulsionScreamReplacesBindScream = false;  // and scream then, not at the hit
  std::shared_ptr<AudioClip> convulsionScreamSe;  // unless there are variants, of which one is heard
  std::vector<std::shared_ptr<AudioClip>> convulsionScreamSeVariants;
  bool launchSequenceEnabled = false;     // a person bound alone is launched, instead of the hop
  Ref<SceneObject> bindFxPrefab;
  float bindFxLifetime = 1.5f;            // s
  float bindFxScale = 1;
  std::shared_ptr<AudioClip> bindSe;      // likewise
  std::vector<std::shared_ptr<AudioClip>> bindSeVariants;
  float bindSeVolume = 1;

  // ---- While people burn
  Ref<SceneObject> burnFxPrefab;          // loops until it is stopped; none: nobody burns
  float burnDuration = 3;                 // s
  FIELDS(kind, previewLineMaterial, ropeMaterial, ropeBoundMaterial, weightMaterial, overrideWeightEmission, weightEmissionColor,
         electricLookV2, fireLookV2, waterLookV2, iceLookV2, windWhirlLookV2, weightFlightFxPrefab, weightFlightFxScale,
         weightLightIntensity, weightLightRange, weightLightColor, smokeLingerSeconds,
         windWhirlPreviewLineMaterial, windWhirlRopeMaterial, windWhirlRopeBoundMaterial, windWhirlWeightFxPrefab,
         windWhirlWeightFxScale, convulsionEnabled, convulsionScreamReplacesBindScream, convulsionScreamSe,
         convulsionScreamSeVariants, launchSequenceEnabled, bindFxPrefab, bindFxLifetime, bindFxScale, bindSe, bindSeVariants,
         bindSeVolume, burnFxPrefab, burnDuration)

  bool ShouldSuppressBindStartScream() const;
  std::shared_ptr<AudioClip> ResolveBindSe() const;  // null: silent
};

}  // namespace Doduva::Bola
