// Whoever a bola of wind has bound becomes a tornado that sweeps up, whirls and throws whatever is near.
#pragma once

#include <memory>

#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Engine {
class AudioClip;
class Material;
}  // namespace Engine

namespace Doduva::Bola {

class BolaWindLookProfile;

struct WindTuning {
  using Clip = std::shared_ptr<AudioClip>;

  bool windTornadoEnabled = false;
  float windSpinDegPerSec = 1080;
  float windSpinUpSeconds = 0.4f;    // of the spin and of the pull
  float windSpinGain = 12;           // 1/s toward that spin, for one person alone
  float windTornadoDuration = 1.8f;  // s at full speed, then all fly off

  // ---- What it sweeps up
  float windPullRadius = 4;             // m
  float windCatchRadius = 0;            // m in which it takes who is free, who stands farther off ducks; 0: all of it
  float windPullKp = 8;                 // 1/s² toward the rest radius
  float windPullKd = 2;                 // 1/s
  float windPullMaxAccel = 25;          // m/s²
  float windPullRestRadius = 1.2f;      // m
  float windSwirlAccel = 6;             // m/s² round the middle
  float windLiftHeight = 2;             // m above the floor; 0: no lift
  float windLiftKp = 8;                 // 1/s²
  float windLiftKd = 3;                 // 1/s
  float windLiftMaxAccel = 30;          // m/s², gravity included
  float windOrbitDegPerSec = 0;         // 0: they circle as they like; its square in radians must stay below windPullKp
  float windOrbitGain = 6;              // 1/s
  float windVictimSpinDegPerSec = 720;  // round themselves
  float windVictimMaxAngularVelocity = 25;  // rad/s that things may reach meanwhile

  // ---- How it ends
  float windBlowSpeed = 6;            // m/s outward, less farther out
  float windBlowUpSpeed = 3;          // m/s
  float windOwnerBlowUpScale = 0.5f;  // of that for whoever was in the middle
  float windBlowTumbleDeg = 240;      // degrees/s

  // ---- Sound and look
  Clip windTornadoSe;  // loops, one for all tornadoes
  float windTornadoSeVolume = 1;
  float windTornadoSeFadeOutSeconds = 1.4f;
  Ref<SceneObject> windFxPrefab;  // loops
  float windFxScale = 0.5f;
  float windFxScaleInSeconds = 0.4f;  // in which it grows out of the floor

  // ---- Where WindWhirlVisual is on; the older of each unless set
  std::shared_ptr<Material> windWhirlPreviewLineMaterial;
  std::shared_ptr<Material> windWhirlRopeMaterial;
  std::shared_ptr<Material> windWhirlRopeBoundMaterial;  // drawn nearer
  Ref<SceneObject> windWhirlWeightFxPrefab;
  float windWhirlWeightFxScale = 0;  // 0: weightFlightFxScale
  Ref<SceneObject> windWhirlFxPrefab;
  Ref<SceneObject> windWhirlFieldPrefab;  // whether there is a field tells fieldPrefab
  std::shared_ptr<BolaWindLookProfile> windWhirlLookV2;
  FIELDS(windTornadoEnabled, windSpinDegPerSec, windSpinUpSeconds, windSpinGain, windTornadoDuration, windPullRadius,
         windCatchRadius, windPullKp, windPullKd, windPullMaxAccel, windPullRestRadius, windSwirlAccel, windLiftHeight,
         windLiftKp, windLiftKd, windLiftMaxAccel, windOrbitDegPerSec, windOrbitGain, windVictimSpinDegPerSec,
         windVictimMaxAngularVelocity, windBlowSpeed, windBlowUpSpeed, windOwnerBlowUpScale, windBlowTumbleDeg,
         windTornadoSe, windTornadoSeVolume, windTornadoSeFadeOutSeconds, windFxPrefab, windFxScale,
         windFxScaleInSeconds, windWhirlPreviewLineMaterial, windWhirlRopeMaterial, windWhirlRopeBoundMaterial,
         windWhirlWeightFxPrefab, windWhirlWeightFxScale, windWhirlFxPrefab, windWhirlFieldPrefab, windWhirlLookV2)
};

}  // namespace Doduva::Bola
