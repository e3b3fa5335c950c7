// How it sounds and looks when people hit something hard, "EnemyImpactSeConfig".
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Assets.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Engine {
class AudioClip;
}

namespace Doduva {

class EnemyImpactSeConfig : public Asset {
 public:
  std::vector<std::shared_ptr<AudioClip>> clips;  // one of them each time
  float pitchMin = 0.92f, pitchMax = 1.08f;

  float minImpactSpeed = 4;       // m/s toward what is hit: neither steps nor slides count
  float boundMinImpactSpeed = 6;  // of somebody whom a rope has hit, but not towards props
  float minPropMass = 1;          // kg: glasses and paper don't count
  float armSeconds = 0.5f;        // in which people settle on the floor at first
  bool includeBoundBodies = true;
  float knockMinSpeed = 2;      // m/s that a gimmick gives
  float knockQuietSeconds = 2;  // after it, so that a knock is heard once

  float fullVolumeSpeed = 12;                 // m/s
  float volumeMin = 0.35f, volumeMax = 0.9f;  // from the least speed that counts up to that one
  float enemyCooldownSeconds = 0.35f;         // between two sounds of one person
  int maxVoices = 3;                          // of all people in this time
  float voiceWindowSeconds = 0.45f;

  Ref<SceneObject> fxPrefab;  // with the key EnemyImpactFx; its +z stands on what was hit
  float fxScaleMin = 0.25f, fxScaleMax = 0.4f;
  int fxMaxParticles = 15;  // of each of its systems; 0: as many as they like
  float fxLifetime = 0.8f;  // s
  FIELDS(clips, pitchMin, pitchMax, minImpactSpeed, boundMinImpactSpeed, minPropMass, armSeconds, includeBoundBodies,
         knockMinSpeed, knockQuietSeconds, fullVolumeSpeed, volumeMin, volumeMax, enemyCooldownSeconds, maxVoices,
         voiceWindowSeconds, fxPrefab, fxScaleMin, fxScaleMax, fxMaxParticles, fxLifetime)

  static std::shared_ptr<EnemyImpactSeConfig> Load();  // all defaults where there is none
};

}  // namespace Doduva
