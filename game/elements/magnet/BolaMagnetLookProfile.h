// A bola that is a magnet: a red north pole, a blue south pole, and current in the rope after the hit.
#pragma once

#include <memory>

#include "engine/core/Assets.h"
#include "engine/picture/Material.h"
#include "engine/picture/Renderer.h"
#include "game/Names.h"

namespace Doduva::Bola {

class BolaMagnetLookProfile : public Asset {
 public:
  std::shared_ptr<Material> ropeMaterial;
  std::shared_ptr<Material> ropeBoundMaterial;      // drawn nearer; the flying rope's unless set
  LineTexture ropeTextureMode = LineTexture::Tile;  // stretched, one picture reaches from pole to pole
  std::shared_ptr<Material> weightMaterialNorth, weightMaterialSouth;  // of the first and the second weight
  bool orientWeightCaps = true;                                        // their tops look along the rope
  Color trailColorNorth{1, 0.55f, 0.5f, 0.6f}, trailColorSouth{0.55f, 0.7f, 1, 0.6f};  // at the weight

  // ---- The drag line is a bar magnet with its field; speeds in real time
  std::shared_ptr<Material> dragLineMaterial;                         // the element's unless set
  float dragLineWidthScale = 1;                                       // 0.1..1
  bool dragEndBalls = true;                                           // north where it begins, south at the finger
  float dragEndBallScale = 0.09f;                                     // m, diameter
  std::shared_ptr<Material> dragFieldMaterial;                        // none: no field
  int dragFieldLinesPerSide = 4;                                      // of each pole, 0..8
  float dragFieldEmitMinDegrees = 45, dragFieldEmitMaxDegrees = 165;  // that they leave it at; 0 toward the other pole
  bool dragFieldAxialLine = false;                                    // one straight backward
  float dragFieldFalloff = 1.3f;  // 1.2..3: the field falls with distance to this power less 1
  float dragFieldSquash = 0.75f;  // 0.3..1; less: flatter loops
  Color dragFieldColorNorth{1, 0.12f, 0.1f, 0.9f}, dragFieldColorSouth{0.15f, 0.35f, 1, 0.9f};
  float dragFieldIntensity = 1.5f;
  float dragFieldWidth = 0.014f;                               // m
  float dragFieldReachRatio = 1;                               // beyond the poles, share of half the length,
  float dragFieldReachMin = 0.08f, dragFieldReachMax = 0.16f;  // m
  float dragFieldFadeFraction = 0.35f;                         // of a line that reaches farther, 0.05..1
  float dragFieldSpacing = 0.1f;                               // from point to point, share of half the length
  float dragFieldDashesPerMeter = 14;
  float dragFieldFlowSpeed = 0.15f;  // m/s from north to south

  // ---- Lines of discharge to what it pulls
  std::shared_ptr<Material> attractMaterial;  // none: the element's strands
  int attractLinesPerTarget = 3, attractMaxLines = 18;
  int attractSegments = 32;          // 4..48
  float attractWidth = 0.02f;        // m
  float attractSpread = 0.18f;       // m apart at the target
  float attractBow = 0.08f;          // that they bulge, share of their length
  float attractWaveAmp = 0.05f;      // m
  float attractWavePerMeter = 1.5f;  // at the target
  float attractAccel = 0.75f;        // 0..0.95: how much faster they flow at the magnet
  float attractJitter = 0.012f;      // m
  float attractJitterHz = 12;
  float attractDashesPerMeter = 2.5f;
  float attractFlowSpeed = 1.2f;  // m/s at the target
  Color attractColor{0.45f, 0.85f, 1, 0.9f};
  float attractIntensity = 1.4f;
  float attractFadeSeconds = 0.3f;

  // ---- Dots of light that run along the rope from the hit on
  std::shared_ptr<Material> currentMaterial;  // none: no current
  float currentDotsPerMeter = 3;
  int currentMaxDots = 32;
  float currentDotWidth = 0.06f, currentDotLength = 0.11f;  // m across and along the rope
  float currentFlowSpeed = 1.2f;                            // m/s
  Color currentColor{0.35f, 0.85f, 1};
  float currentIntensity = 1.8f;
  float currentSeconds = 4, currentFadeSeconds = 0.8f;  // real time, the fade at its end
  float currentDepthBias = 0.23f;  // m that they are drawn nearer, a little more than the bound rope
  FIELDS(ropeMaterial, ropeBoundMaterial, ropeTextureMode, weightMaterialNorth, weightMaterialSouth, orientWeightCaps,
         trailColorNorth, trailColorSouth, dragLineMaterial, dragLineWidthScale, dragEndBalls, dragEndBallScale,
         dragFieldMaterial, dragFieldLinesPerSide, dragFieldEmitMinDegrees, dragFieldEmitMaxDegrees, dragFieldAxialLine,
         dragFieldFalloff, dragFieldSquash, dragFieldColorNorth, dragFieldColorSouth, dragFieldIntensity,
         dragFieldWidth, dragFieldReachRatio, dragFieldReachMin, dragFieldReachMax, dragFieldFadeFraction,
         dragFieldSpacing, dragFieldDashesPerMeter, dragFieldFlowSpeed, attractMaterial, attractLinesPerTarget,
         attractMaxLines, attractSegments, attractWidth, attractSpread, attractBow, attractWaveAmp, attractWavePerMeter,
         attractAccel, attractJitter, attractJitterHz, attractDashesPerMeter, attractFlowSpeed, attractColor,
         attractIntensity, attractFadeSeconds, currentMaterial, currentDotsPerMeter, currentMaxDots, currentDotWidth,
         currentDotLength, currentFlowSpeed, currentColor, currentIntensity, currentSeconds, currentFadeSeconds,
         currentDepthBias)
};

}  // namespace Doduva::Bola
