// When somebody counts as falling, and how he takes it.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Assets.h"
#include "game/Names.h"

namespace Engine {
class AudioClip;
}

namespace Doduva::Bola {

class FallReactConfig : public Asset {
 public:
  // ---- The fall. Speeds are m/s of the hips, clearances m from the lowest part to the ground, times s.
  float fallSpeed = 2, fallHoldSeconds = 0.12f;  // downward, so long
  float minClearance = 0.8f;                     // hops don't count
  float landGraceSeconds = 0.15f;                // in which nobody lands
  float landClearance = 0.3f;
  float settleSpeed = 0.5f, settleHoldSeconds = 0.1f;  // caught by something else
  float timeoutSeconds = 4;
  float rearmSeconds = 0.3f;  // until the next one

  // ---- Scream and face
  std::vector<std::shared_ptr<AudioClip>> screamClips;
  float screamVolume = 1, screamPitchMin = 0.92f, screamPitchMax = 1.12f;
  float screamCooldown = 1.5f;   // s between two of one person
  float shockedSeconds = 0.25f;  // then he is terrified

  // ---- Arm A: arms and legs shake. Degrees at full speed.
  float flailRefSpeed = 4;  // m/s
  float flailFrequencyHz = 2.6f;
  float flailUpperArmDeg = 75, flailLowerArmDeg = 55, flailUpperLegDeg = 45, flailLowerLegDeg = 60, flailHeadDeg = 18;
  float flailMuscleFloor = 1;  // 0..1: strength of what moves, limp or not; of both arms

  // ---- Arm B: arms turn like a windmill, legs pedal
  float windmillFrequencyHz = 2;
  float windmillArmCenterUp = 0.35f, windmillArmCenterOut = 0.45f, windmillArmCenterFwd = 0.15f;  // arm's lengths
  float windmillArmRadius = 0.8f;
  float pedalThighDeg = 40, pedalThighSwingDeg = 30;  // from straight down to the front
  float pedalKneeDeg = 60, pedalKneeSwingDeg = 40;
  float pedalSplay = 0.15f;
  float windmillBindCutoff = 0.5f;  // 0..1: limbs that the rope holds so firmly are left to it
  float windmillFadeClearance = 1;  // m: from here down he gets ready to land
  FIELDS(fallSpeed, fallHoldSeconds, minClearance, landGraceSeconds, landClearance, settleSpeed, settleHoldSeconds,
         timeoutSeconds, rearmSeconds, screamClips, screamVolume, screamPitchMin, screamPitchMax, screamCooldown,
         shockedSeconds, flailRefSpeed, flailFrequencyHz, flailUpperArmDeg, flailLowerArmDeg, flailUpperLegDeg,
         flailLowerLegDeg, flailHeadDeg, flailMuscleFloor, windmillFrequencyHz, windmillArmCenterUp,
         windmillArmCenterOut, windmillArmCenterFwd, windmillArmRadius, pedalThighDeg, pedalThighSwingDeg, pedalKneeDeg,
         pedalKneeSwingDeg, pedalSplay, windmillBindCutoff, windmillFadeClearance)

  static std::shared_ptr<const FallReactConfig> Load();  // all defaults where there is none
};

}  // namespace Doduva::Bola
