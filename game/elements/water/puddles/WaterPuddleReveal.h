// Spreads a puddle, or frost, over its place through its shader: a burst, then a slow creep.
#pragma once

#include <memory>

#include "game/Names.h"
#include "game/elements/water/puddles/WaterPuddleSpreadProfile.h"

namespace Doduva::Bola {

class ElementFieldSurfaceFade;

class WaterPuddleReveal {
 public:
  using TipStyle = WaterPuddleSpreadProfile::TipStyle;

  static bool CanDrive(const ElementFieldSurfaceFade& surface);  // its material knows how to spread
  // The surface outlives it.
  WaterPuddleReveal(ElementFieldSurfaceFade& surface, std::shared_ptr<WaterPuddleSpreadProfile> look);

  float Step(float sinceSetup);  // s; the share of its radius on which one slips
  void Finish();                 // all of it shows
  // discWorldPerRadius: m that the surface is wide for each metre of the patch; standardRadius: m, of a whole patch.
  void ApplyRippleWorldScale(float discWorldPerRadius, float standardRadius);
  float Reveal01() const { return reveal01_; }

  // Shares of the radius.
  static float RevealFraction(float t, float start, float fastFraction, float fastSeconds, float slowSeconds);
  static float JudgeFraction(float reveal01, float softness);  // the middle of its soft edge

  // Rings on the water; the phase is where the first one is.
  static float RingPhase(float t, float ringSeconds) {
    return ringSeconds > 0 ? std::max(t, 0.0f) / ringSeconds : Infinity;
  }
  static bool RingsDone(float phase, int ringCount, float spacing) {
    return phase - (ringCount < 2 ? 0 : std::max(spacing, 0.0f)) >= 1;
  }

 private:
  void Write(float ringPhase, float ringAmount);

  ElementFieldSurfaceFade& surface_;
  std::shared_ptr<WaterPuddleSpreadProfile> look_;
  bool settled_ = false;
  float reveal01_ = 1;
};

}  // namespace Doduva::Bola
