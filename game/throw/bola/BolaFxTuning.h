// What is heard of a bola, and the slow motion when it begins to wrap.
#pragma once

#include <memory>

#include "engine/core/Fields.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Engine {
class AudioClip;
}

namespace Doduva::Bola {

struct BolaFxTuning {
  // ---- Swish of each turn
  std::shared_ptr<AudioClip> spinSe;
  float spinSeVolume = 1;
  int spinSePulsesPerRev = 1;
  bool spinSeAutoPitch = true;         // higher the faster it spins
  float spinSeReferenceRevPerSec = 2;  // swishes a second at pitch 1
  float spinSePitchMul = 1;
  Vec2 spinSePitchClamp{0.5f, 3};
  float spinSePitchJitter = 0.05f;
  float spinSeMinInterval = 0;

  // ---- Slap of each coil
  std::shared_ptr<AudioClip> wrapSe;
  float wrapSeVolume = 1;
  int wrapSePulsesPerTurn = 2;
  float wrapSePitchStart = 1;
  float wrapSePitchEnd = 2;
  float wrapSePitchJitter = 0;

  // ---- It bounces off
  std::shared_ptr<AudioClip> bounceSe;
  float bounceSeVolume = 1;
  Ref<SceneObject> bounceEffectPrefab;
  float bounceEffectLifetime = 2;

  // ---- Slow motion
  bool wrapSlowEnabled = true;  // when a wrap begins
  float wrapSlowScale = 0.35f;
  float wrapSlowDuration = 0.5f;  // real seconds, without its ramps
  float wrapSlowRampInTime = 0.05f;
  float wrapSlowRampOutTime = 0.15f;

  // ---- Many bolas at once
  float rapidFireWrapSlowMinInterval =
      0.9f;                                 // real seconds between slow motions, where more may live than maxLiveBolas
  float rapidFireSpinSeMinInterval = 0.2f;  // real seconds between the swishes of all bolas, likewise
  FIELDS(spinSe, spinSeVolume, spinSePulsesPerRev, spinSeAutoPitch, spinSeReferenceRevPerSec, spinSePitchMul,
         spinSePitchClamp, spinSePitchJitter, spinSeMinInterval, wrapSe, wrapSeVolume, wrapSePulsesPerTurn,
         wrapSePitchStart, wrapSePitchEnd, wrapSePitchJitter, bounceSe, bounceSeVolume, bounceEffectPrefab,
         bounceEffectLifetime, wrapSlowEnabled, wrapSlowScale, wrapSlowDuration, wrapSlowRampInTime,
         wrapSlowRampOutTime, rapidFireWrapSlowMinInterval, rapidFireSpinSeMinInterval)
};

}  // namespace Doduva::Bola
