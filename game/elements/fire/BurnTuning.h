// What fire does to people and leaves on the ground.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/people/face/ExpressionType.h"

namespace Engine {
class AudioClip;
}

namespace Doduva::Bola {

struct BurnTuning {
  using Clip = std::shared_ptr<AudioClip>;

  // ---- People who burn
  Ref<SceneObject> burnFxPrefab;  // loops until it is stopped; none: no flame
  float burnFxScale = 0.5f;
  float burnDuration = 3;              // s
  float burnPanicSpeedMultiplier = 2;  // of people lit by something else than a bola
  float scorchFloor = 1;               // how dark they are in the end, 0.05..1; 1: as before

  // ---- Grass and plants that burn
  Ref<SceneObject> grassFirePrefab;  // loops on a patch of 0.7 m radius until it is stopped; none: burnFxPrefab

  // ---- Lit by something else, they stamp on the spot where BurnPanicStomp is on
  float burnPanicPoseSpeed = 2;
  ExpressionType burnPanicFaceExpression = ExpressionType::Dameged;
  float burnPanicVibrationDeg = 1.2f;  // 0: no trembling
  float burnPanicVibrationHz = 26;
  Clip burnPanicScreamSe;  // unless there are variants, of which one is heard
  std::vector<Clip> burnPanicScreamSeVariants;
  float burnPanicScreamVolume = 1;
  float burnPanicScreamInterval = 0;            // s; 0: one scream after the other
  float burnPanicScreamIntervalJitter = 0.08f;  // s, more or less
  float burnPanicScreamPitchJitter = 0.12f;     // more or less, one pitch for each person

  // ---- Whoever is bound by a bola hops, each time lower
  bool burnBounceEnabled = false;     // instead of the one hop
  float burnBounceUpSpeed = 5;        // m/s, the first time
  float burnBounceApexHeight = 1.5f;  // m that the first hop goes up at most
  float burnBounceDecay = 0.8f;       // of the height from hop to hop, 0.05..1
  float burnBounceMinSpeed = 1.5f;    // m/s, below which the hopping ends
  Ref<SceneObject> groundFirePrefab;  // where they land; none: no fire there
  float groundFireScale = 1;
  float groundFireDuration = 10;  // s

  // ---- One sound for all that burns on the ground, where FireGroundLoopSe is on
  Clip fireGroundLoopSe;
  float fireGroundLoopSeVolume = 0.33f;
  float fireGroundLoopSeFadeOutSeconds = 1;

  // ---- Where FireBreath is on, bound people breathe fire
  Ref<SceneObject> fireBreathFxPrefab;  // loops at the mouth; none: it can't be seen
  float fireBreathFxScale = 1;
  float fireBreathDuration = 3;  // s
  Clip fireBreathSe;             // loops, one for each throw
  float fireBreathSeVolume = 1;
  float fireBreathRange = 6;              // m
  float fireBreathConeHalfAngleDeg = 30;  // 1..89
  float fireBreathDownTiltDeg = 10;       // 0..60
  float fireBreathRecoilSpinDps = 420;    // degrees/s that the body turns
  float fireBreathRecoilSpinUpSeconds = 0.35f;
  float fireBreathRecoilThrustSpeed = 2;  // m/s away from the flame
  float fireBreathRecoilHopSpeed = 6;     // m/s up,
  float fireBreathRecoilHopCeiling = 3;   // to so many m above the start
  float fireBreathBurnSmokeScale = 1;     // 0..1 of all burning effects' smoke there
  FIELDS(burnFxPrefab, burnFxScale, burnDuration, burnPanicSpeedMultiplier, scorchFloor, grassFirePrefab,
         burnPanicPoseSpeed, burnPanicFaceExpression, burnPanicVibrationDeg, burnPanicVibrationHz, burnPanicScreamSe,
         burnPanicScreamSeVariants, burnPanicScreamVolume, burnPanicScreamInterval, burnPanicScreamIntervalJitter,
         burnPanicScreamPitchJitter, burnBounceEnabled, burnBounceUpSpeed, burnBounceApexHeight, burnBounceDecay,
         burnBounceMinSpeed, groundFirePrefab, groundFireScale, groundFireDuration, fireGroundLoopSe,
         fireGroundLoopSeVolume, fireGroundLoopSeFadeOutSeconds, fireBreathFxPrefab, fireBreathFxScale,
         fireBreathDuration, fireBreathSe, fireBreathSeVolume, fireBreathRange, fireBreathConeHalfAngleDeg,
         fireBreathDownTiltDeg, fireBreathRecoilSpinDps, fireBreathRecoilSpinUpSeconds, fireBreathRecoilThrustSpeed,
         fireBreathRecoilHopSpeed, fireBreathRecoilHopCeiling, fireBreathBurnSmokeScale)
};

}  // namespace Doduva::Bola
