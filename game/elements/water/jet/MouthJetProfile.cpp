/*
 * Picks the tuning for an element's jet and copies it into one common profile, so that the code
 * that runs a jet needs no separate path for reading water or fire values.
 */
#include "game/elements/water/jet/MouthJetProfile.h"

#include "game/elements/BolaElementDefinition.h"
#include "game/elements/fire/BurnTuning.h"
#include "game/elements/water/WaterTuning.h"

namespace Doduva::Bola {

namespace {

MouthJetProfile WaterJet(const WaterTuning& water) {
  // The values go in by position and must keep the order of the struct's fields. Neighbouring
  // floats that changed places would still compile.
  return {BolaElementKind::Water,
          water.waterJetFxPrefab,
          water.waterJetFxScale,
          water.waterJetSe,
          water.waterJetSeVolume,
          water.waterJetDuration,
          water.waterJetRange,
          water.waterJetConeHalfAngleDeg,
          water.waterJetDownTiltDeg,
          water.waterJetRecoilSpinDps,
          water.waterJetRecoilSpinUpSeconds,
          water.waterJetRecoilThrustSpeed,
          water.waterJetRecoilHopSpeed,
          MouthJetProfile::WaterHopCeiling};
}

MouthJetProfile FireBreath(const BurnTuning& fire) {
  return {BolaElementKind::Fire,
          fire.fireBreathFxPrefab,
          fire.fireBreathFxScale,
          fire.fireBreathSe,
          fire.fireBreathSeVolume,
          fire.fireBreathDuration,
          fire.fireBreathRange,
          fire.fireBreathConeHalfAngleDeg,
          fire.fireBreathDownTiltDeg,
          fire.fireBreathRecoilSpinDps,
          fire.fireBreathRecoilSpinUpSeconds,
          fire.fireBreathRecoilThrustSpeed,
          fire.fireBreathRecoilHopSpeed,
          fire.fireBreathRecoilHopCeiling};
}

}  // namespace

// The switch concerns fire alone; water comes out regardless. Any other kind, a null element, or a
// duration or range of zero or less gives nothing, so whoever gets a profile can count on both
// being positive. A missing effect or sound doesn't prevent a jet.
std::optional<MouthJetProfile> MouthJetProfile::Of(const BolaElementDefinition* element, bool fireBreathOn) {
  std::optional<MouthJetProfile> jet;
  if (element && element->kind == BolaElementKind::Water) jet = WaterJet(element->water);
  if (element && element->kind == BolaElementKind::Fire && fireBreathOn) jet = FireBreath(element->burn);
  return jet && jet->duration > 0 && jet->range > 0 ? jet : std::nullopt;
}

}  // namespace Doduva::Bola
