// A bola that crackles: jagged arcs jump along its rope, large ones right after the hit.
#pragma once

#include "game/elements/look/BolaLookProfile.h"

namespace Doduva::Bola {

class BolaElectricLookProfile : public BolaLookProfile {
 public:
  // ---- Every arc
  std::shared_ptr<Material> arcMaterial;      // none: no arcs
  float arcWidth = 0.009f;                    // m
  std::shared_ptr<Material> arcGlowMaterial;  // round it
  float arcGlowWidth = 0.045f;                // m
  int arcSegments = 14;                       // 2..16
  float arcWaveMix = 0.55f;                   // 0: every joint by itself, 1: one large swing
  float arcRefreshHz = 60;                    // how often they jump

  // ---- On the drag line
  int dragArcCount = 3;
  float dragArcAmplitude = 0.09f;  // m, well beyond the line's edge

  // ---- In flight
  int flightArcCount = 5;
  float flightArcAmplitude = 0.03f;  // m
  float flightArcSpan = 0.1f;        // share of the rope that one crosses
  Color flightArcTint{0.45f, 0.72f, 1};

  // ---- From the hit on
  int boundArcCount = 4;
  float boundArcAmplitude = 0.14f;
  float boundArcSpan = 0.5f;
  float boundArcOutward = 0.1f;  // m that their ends stand off the rope
  float boundArcSeconds = 2.5f;  // real time
  FIELDS_AFTER(BolaLookProfile, arcMaterial, arcWidth, arcGlowMaterial, arcGlowWidth, arcSegments, arcWaveMix,
               arcRefreshHz, dragArcCount, dragArcAmplitude, flightArcCount, flightArcAmplitude, flightArcSpan,
               flightArcTint, boundArcCount, boundArcAmplitude, boundArcSpan, boundArcOutward, boundArcSeconds)
};

}  // namespace Doduva::Bola
