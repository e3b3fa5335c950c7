// A burning bola: flames along its rope and behind its weights.
#pragma once

#include "engine/core/SceneObject.h"
#include "game/elements/look/BolaTrailedLookProfile.h"

namespace Doduva::Bola {

class BolaFireLookProfile : public BolaTrailedLookProfile {
 public:
  BolaFireLookProfile() : BolaTrailedLookProfile(0.22f, 0.07f, {1, 0.72f, 0.25f, 0.95f}, {1, 0.3f, 0.05f, 0}) {}

  // ---- The rope's flame
  std::shared_ptr<Material> flameMaterial;      // none: no flame
  std::shared_ptr<Material> dragFlameMaterial;  // of the drag line's, which flows faster; the rope's unless set
  float dragFlameWidth = 0.09f;                 // m
  float dragFlameIntensity = 1;                 // 0..4
  float flightFlameWidth = 0.07f;               // m; 0: none in flight
  float flightFlameIntensity = 0.7f;            // 0..4, low enough to see the rope
  float boundFlameWidth = 0.13f;
  float boundFlameIntensity = 1.4f;
  float boundFlameSeconds = 2.2f;  // real time
  float boundFlameFadeSeconds = 0.8f;

  // ---- Arcs of flame that the spinning weights draw behind them
  bool spinArcEnabled = false;
  std::shared_ptr<Material> spinArcMaterial;              // none: no arcs
  float spinArcSeconds = 0.2f;                            // they reach back over so much of the way
  float spinArcMaxDegrees = 160, spinArcMinDegrees = 15;  // shorter ones aren't shown
  float spinArcWidth = 0.18f;                             // m at the weight
  float spinArcTipWidth = 0.15f;                          // share of that
  float spinArcIntensity = 2;                             // 0..4
  Color spinArcColorRoot, spinArcColorTip{1, 0.55f, 0.25f, 0};
  int spinArcSegments = 20;
  bool spinArcHidesTrail = true;

  // ---- The weights
  bool overrideWeightEmission = true;  // they pulse in this colour after the bind
  Color weightEmissionColor{1.4f, 0.5f, 0.12f};
  Ref<SceneObject> weightFlightFxPrefab;  // the element's unless set
  float weightFlightFxScale = 0;          // 0: the element's
  float weightLightIntensityScale = 1;

  // ---- People whom the bola itself has lit
  Ref<SceneObject> burnFxPrefab;  // the element's unless set
  float burnFxScale = 0;          // 0: the element's
  FIELDS_AFTER(BolaTrailedLookProfile, flameMaterial, dragFlameMaterial, dragFlameWidth, dragFlameIntensity,
               flightFlameWidth, flightFlameIntensity, boundFlameWidth, boundFlameIntensity, boundFlameSeconds,
               boundFlameFadeSeconds, spinArcEnabled, spinArcMaterial, spinArcSeconds, spinArcMaxDegrees,
               spinArcMinDegrees, spinArcWidth, spinArcTipWidth, spinArcIntensity, spinArcColorRoot, spinArcColorTip,
               spinArcSegments, spinArcHidesTrail, overrideWeightEmission, weightEmissionColor, weightFlightFxPrefab,
               weightFlightFxScale, weightLightIntensityScale, burnFxPrefab, burnFxScale)
};

}  // namespace Doduva::Bola
