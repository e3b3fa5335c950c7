// People whom an ice bola has bound stop dead and stand in a crystal, which a later bola sends flying.
#pragma once

#include <memory>

#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Engine {
class AudioClip;
}

namespace Doduva::Bola {

struct IceTuning {
  using Clip = std::shared_ptr<AudioClip>;

  bool iceFreezeEnabled = false;
  Ref<SceneObject> iceCrystalPrefab;                                     // as large as the body; none: they only freeze
  float iceGrowSeconds = 0.25f;                                          // 0: there at once
  float iceCrystalRadiusMargin = 0.12f, iceCrystalHeightMargin = 0.15f;  // shares that it is larger than the body
  float iceCrystalRadialTiltDeg = 26;              // most that the crystals of a bundle lean outward,
  float iceCrystalRadialTiltFullDistance = 0.35f;  // m from its middle on

  // ---- Around it
  Ref<SceneObject> iceCrystalFxPrefab;  // once, at the moment of freezing
  float iceCrystalFxScale = 1;
  float iceCrystalFxLifetime = 2;              // s
  Ref<SceneObject> iceCrystalMistFxPrefab;     // for as long as there is ice
  float iceCrystalMistFxScale = 1;             // times the ice's radius
  float iceCrystalMistRingRadiusScale = 1.2f;  // 1..2 of the ice's outline
  float iceCrystalMistTopFxScale = 0.6f;       // of the mist that rises from the tip; 0: none
  Clip iceFreezeSe;                            // once for each person
  float iceFreezeSeVolume = 1;
  float iceFreezeSePitchJitter = 0.08f;   // more or less
  float iceFreezeStaggerSeconds = 0.25f;  // in which the crystals of a bundle grow, one after the other

  // ---- Knocked away
  bool iceKnockbackEnabled = false;
  float iceKnockbackMass = 4;                                   // kg
  float iceKnockbackImpulse = 100, iceKnockbackUpImpulse = 20;  // N·s along the bola's flight, and up
  float iceKnockbackTorque = 3;                                 // N·m·s
  float iceImpactKnockMinSpeed = 1.2f;  // m/s, where IceImpactKnock is on: of things that do it, too,
  float iceImpactKnockMinMass = 1;      // kg
  FIELDS(iceFreezeEnabled, iceCrystalPrefab, iceGrowSeconds, iceCrystalRadiusMargin, iceCrystalHeightMargin,
         iceCrystalRadialTiltDeg, iceCrystalRadialTiltFullDistance, iceCrystalFxPrefab, iceCrystalFxScale,
         iceCrystalFxLifetime, iceCrystalMistFxPrefab, iceCrystalMistFxScale, iceCrystalMistRingRadiusScale,
         iceCrystalMistTopFxScale, iceFreezeSe, iceFreezeSeVolume, iceFreezeSePitchJitter, iceFreezeStaggerSeconds,
         iceKnockbackEnabled, iceKnockbackMass, iceKnockbackImpulse, iceKnockbackUpImpulse, iceKnockbackTorque,
         iceImpactKnockMinSpeed, iceImpactKnockMinMass)
};

}  // namespace Doduva::Bola
