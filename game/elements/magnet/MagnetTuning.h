// How a coil that is a magnet pulls metal and people, and the strands that show it.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Engine {
class AudioClip;
class Material;
}  // namespace Engine

namespace Doduva::Bola {

struct MagnetTuning {
  using Clip = std::shared_ptr<AudioClip>;

  float magnetPullDelay = 0.35f;      // s after the wrap, so that one sees the bind first
  float magnetPullAccel = 18;         // m/s² toward the speed that they shall have
  float magnetMaxSpeed = 9;           // m/s
  float magnetStickRadius = 0.7f;     // m from the coil's middle: things stick there, people count as bound
  float magnetFlightTimeout = 5;      // s until whatever still flies is left where it is
  float magnetForceClearSeconds = 4;  // s until the level is cleared anyway; less than the time-out
  float magnetStickSpring = 6000;
  float magnetStickDamper = 450;
  Clip magnetScreamSe;  // unless there are variants, of which one is heard
  std::vector<Clip> magnetScreamSeVariants;
  float magnetScreamVolume = 1;
  float magnetScreamInterval = 1.5f;        // s between one person's screams
  float magnetScreamIntervalJitter = 0.5f;  // s, more or less
  float magnetScreamPitchJitter = 0.12f;    // more or less

  // ---- Strands from the magnet to what it pulls
  std::shared_ptr<Material> magnetStrandMaterial;                             // none: one that all share
  int magnetStrandsPerTarget = 3;                                             // 1..3
  int magnetStrandVertexCount = 16;                                           // 4..32
  int magnetStrandMaxTotal = 18;                                              // 0..48
  float magnetStrandRadiusSource = 0.08f, magnetStrandRadiusTarget = 0.025f;  // m of the helix at both ends
  float magnetStrandWidthSource = 0.05f, magnetStrandWidthTarget = 0.015f;    // m
  float magnetStrandTwistTurns = 2.5f;                                        // over the whole length
  float magnetStrandScrollSpeed = 2.5f;                                       // turns/s, away from the magnet
  float magnetStrandWobbleAmp = 0.6f;                                         // share of the helix's radius
  float magnetStrandWobbleHz = 4;
  float magnetStrandSwayAmp = 0.14f;  // m in the middle
  float magnetStrandSwayHz = 4.5f;
  float magnetStrandSwayWaves = 4;
  float magnetStrandPinFraction = 0.12f;  // share of the length held straight at each end, 0..0.5
  float magnetStrandAlpha = 0.6f;         // at the magnet
  float magnetStrandTipWhiten = 0.8f;     // 0..1 at the target
  float magnetStrandTipAlpha = 0.15f;     // share of magnetStrandAlpha there
  std::vector<Color> magnetStrandColors{{0.094f, 1, 1}, {0.6f, 0.95f, 1}, {1, 0.45f, 0.8f}};  // in turn
  float magnetStrandFadeOutSeconds = 0.35f;
  FIELDS(magnetPullDelay, magnetPullAccel, magnetMaxSpeed, magnetStickRadius, magnetFlightTimeout,
         magnetForceClearSeconds, magnetStickSpring, magnetStickDamper, magnetScreamSe, magnetScreamSeVariants,
         magnetScreamVolume, magnetScreamInterval, magnetScreamIntervalJitter, magnetScreamPitchJitter,
         magnetStrandMaterial, magnetStrandsPerTarget, magnetStrandVertexCount, magnetStrandMaxTotal,
         magnetStrandRadiusSource, magnetStrandRadiusTarget, magnetStrandWidthSource, magnetStrandWidthTarget,
         magnetStrandTwistTurns, magnetStrandScrollSpeed, magnetStrandWobbleAmp, magnetStrandWobbleHz,
         magnetStrandSwayAmp, magnetStrandSwayHz, magnetStrandSwayWaves, magnetStrandPinFraction, magnetStrandAlpha,
         magnetStrandTipWhiten, magnetStrandTipAlpha, magnetStrandColors, magnetStrandFadeOutSeconds)
};

}  // namespace Doduva::Bola
