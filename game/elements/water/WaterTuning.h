// People whom a bola full of water has bound spout it out again.
#pragma once

#include <memory>

#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Engine {
class AudioClip;
}

namespace Doduva::Bola {

class WaterPuddleSpreadProfile;
class WaterRampageArmAProfile;
class WaterRampageArmBProfile;
class WaterRampageProfile;

struct WaterTuning {
  using Clip = std::shared_ptr<AudioClip>;

  Ref<SceneObject> waterJetFxPrefab;  // loops at the mouth; none: it can't be seen
  float waterJetFxScale = 1;
  float waterJetDuration = 3;  // s
  Clip waterJetSe;             // loops, one for each throw
  float waterJetSeVolume = 1;
  float waterJetRange = 4;                // m
  float waterJetConeHalfAngleDeg = 22;    // 1..89
  float waterJetPushAccel = 12;           // m/s², whatever it hits
  float waterJetMaxPushSpeed = 30;        // m/s: faster things aren't pushed on
  float waterJetDownTiltDeg = 10;         // 0..60
  float waterSweepCaptureSeconds = 0.3f;  // in the jet, until somebody counts as bound,
  float waterSweepKickSpeed = 3;          // m/s, and is kicked along it
  float waterJetRecoilSpinDps = 240;      // degrees/s that the body turns
  float waterJetRecoilSpinUpSeconds = 0.5f;
  float waterJetRecoilThrustSpeed = 5;  // m/s away from the jet
  float waterJetRecoilHopSpeed = 1.6f;  // m/s up

  std::shared_ptr<WaterPuddleSpreadProfile> puddleSpreadV2;  // where WaterPuddleSpread or IceFrostSpread is on
  std::shared_ptr<WaterRampageProfile> waterRampageCommon;   // where WaterRampageA or WaterRampageB is on
  std::shared_ptr<WaterRampageArmAProfile> waterRampageArmA;
  std::shared_ptr<WaterRampageArmBProfile> waterRampageArmB;
  FIELDS(waterJetFxPrefab, waterJetFxScale, waterJetDuration, waterJetSe, waterJetSeVolume, waterJetRange,
         waterJetConeHalfAngleDeg, waterJetPushAccel, waterJetMaxPushSpeed, waterJetDownTiltDeg,
         waterSweepCaptureSeconds, waterSweepKickSpeed, waterJetRecoilSpinDps, waterJetRecoilSpinUpSeconds,
         waterJetRecoilThrustSpeed, waterJetRecoilHopSpeed, puddleSpreadV2, waterRampageCommon, waterRampageArmA,
         waterRampageArmB)
};

}  // namespace Doduva::Bola
