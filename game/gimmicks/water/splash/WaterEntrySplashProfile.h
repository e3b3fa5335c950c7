// The numbers of all entry splashes, from WaterEntrySplash/WaterEntrySplashProfile.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "engine/core/Assets.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Engine {
class AudioClip;
}

namespace Doduva {

// How far the parts of a splash take on the colour of the water, 0..1. Foam stays white.
struct SplashTint {
  float curtain = 0.35f, drop = 0.5f, ripple = 0.4f, bubble = 0.3f;
  FIELDS(curtain, drop, ripple, bubble)
};

// One effect or a few, by the stage.
struct SplashArmASettings {
  Ref<SceneObject> splashSmaller, splashSmall, splash, dropsSplash, ripples, bubblesHit;  // must end by themselves
  std::vector<float> stageScale{0.7f, 0.85f, 1, 1.2f};
  float inBandSpread = 0.15f;                                  // more or less within a stage
  float bashanSecondDelay = 0.12f, bashanSecondScale = 1.35f;  // the largest splash twice
  float followupScale = 0.6f;
  float bubbleScale = 0.6f;
  float maxTiltDeg = 35, maxStretch = 1.6f;  // of what comes in flat
  float releaseSeconds = 3.5f;
  FIELDS(splashSmaller, splashSmall, splash, dropsSplash, ripples, bubblesHit, stageScale, inBandSpread,
         bashanSecondDelay, bashanSecondScale, followupScale, bubbleScale, maxTiltDeg, maxStretch, releaseSeconds)
};

// The layers of one effect, particle by particle. Lists have a number for each stage, lengths are m.
struct SplashArmBSettings {
  float sideGain = 0.6f;  // 0..1: higher ahead of what comes in flat, lower behind it
  float curtainRadiusPerRadius = 1, curtainRadiusMin = 0.12f, curtainRadiusMax = 0.7f;
  float curtainHeightPerSpeed = 0.08f, referenceRadius = 0.4f, curtainHeightMin = 0.1f, curtainHeightMax = 0.8f;
  float curtainLeanDeg = 20, curtainLeanFrontDeg = 45;
  std::vector<int> curtainSheets{8, 12, 16, 20};
  float frontExtraSheets = 0.5f, frontArcDeg = 50;
  std::vector<int> drops{6, 12, 20, 30};
  float dropApexPerCurtain = 1.1f, dropOutwardPerApex = 1.2f;
  float columnPerSqrtEnergy = 0.5f, columnHeightMax = 1.8f;
  int columnMinStage = 2;
  float columnDelayMin = 0.15f, columnDelayMax = 0.3f;  // s
  float columnTiltMaxDeg = 25;
  float ringPerRadius = 3, ringMin = 0.35f, ringMax = 2.2f;
  float ringSecondsMin = 1, ringSecondsMax = 1.5f;
  std::vector<int> foam{2, 3, 5, 7};
  float followupScale = 0.6f;
  float releaseSeconds = 3;
  FIELDS(sideGain, curtainRadiusPerRadius, curtainRadiusMin, curtainRadiusMax, curtainHeightPerSpeed, referenceRadius,
         curtainHeightMin, curtainHeightMax, curtainLeanDeg, curtainLeanFrontDeg, curtainSheets, frontExtraSheets,
         frontArcDeg, drops, dropApexPerCurtain, dropOutwardPerApex, columnPerSqrtEnergy, columnHeightMax,
         columnMinStage, columnDelayMin, columnDelayMax, columnTiltMaxDeg, ringPerRadius, ringMin, ringMax,
         ringSecondsMin, ringSecondsMax, foam, followupScale, releaseSeconds)
};

class WaterEntrySplashProfile : public Asset {
 public:
  // ---- What counts as falling in
  float minDownSpeed = 1.2f;                             // m/s; who wades or bobs doesn't splash
  float rearmHeight = 0.35f;                             // m above the water, before the next time
  float maxSpeed = 30;                                   // m/s; what is faster was put there
  float recollectInterval = 0.5f, warmupSeconds = 0.3f;  // things are looked for, and counted from then on
  float followupWindow = 0.8f;                           // s in which arms and legs splash a little, too,
  int followupMax = 2;                                   // as many
  float groupCooldown = 1.2f;                            // s until the next splash of the same
  int maxActive = 6;                                     // splashes at once,
  float activeSeconds = 1.5f;                            // as each counts
  float globalInterval = 0.05f;                          // s between any two; the second waits

  // ---- How large it is
  float radiusExponent = 2;
  std::vector<float> stageThresholds{0.6f, 4, 12};
  float topEnergy = 30;
  float minRadius = 0.06f, bolaRadius = 0.1f;  // m
  float horizontalWeight = 0.25f;

  // ---- Never twice the same: shares, and seconds
  float scaleJitter = 0.12f, countJitter = 0.2f, heightJitter = 0.15f, delayJitter = 0.05f;

  // ---- How it sounds, with a volume for each stage
  std::vector<std::shared_ptr<AudioClip>> sounds;
  std::vector<float> soundVolumes{0.3f, 0.55f, 0.9f, 1};

  SplashTint tint;
  SplashArmASettings armA;
  SplashArmBSettings armB;
  FIELDS(minDownSpeed, rearmHeight, maxSpeed, recollectInterval, warmupSeconds, followupWindow, followupMax,
         groupCooldown, maxActive, activeSeconds, globalInterval, radiusExponent, stageThresholds, topEnergy, minRadius,
         bolaRadius, horizontalWeight, scaleJitter, countJitter, heightJitter, delayJitter, sounds, soundVolumes, tint,
         armA, armB)
};

}  // namespace Doduva
