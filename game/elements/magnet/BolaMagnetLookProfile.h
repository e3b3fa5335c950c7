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
  std::shared_ptr<Material> ropeBoundMaterial;  // drawn nearer; the flying rope's unless set
  LineTexture ropeTextureMode = LineTexture::Tile;  // stretched, one picture reaches from pole to pole
  std::shared_ptr<Material> weightMaterialNorth, weightMaterialSouth;  // of the first and the second weight
  bool orientWeightCaps = true;                 // their tops look along the rope
  Color trailColorNorth{1, 0.55f, 0.5f, 0.6f}, trailColorSouth{0.55f, 0.7f, 1, 0.6f};  // at the weight

  // ---- Dots of light that run along the rope from the hit on
  std::shared_ptr<Material> currentMaterial;    // none: no current
  float currentDotsPerMeter = 3;
  int currentMaxDots = 32;
  float currentDotWidth = 0.06f, currentDotLength = 0.11f;  // m across and along the rope
  float currentFlowSpeed = 1.2f;                // m/s
  Color currentColor{0.35f, 0.85f, 1};
  float currentIntensity = 1.8f;
  float currentSeconds = 4, currentFadeSeconds = 0.8f;  // real time, the fade at its end
  float currentDepthBias = 0.23f;               // m that they are drawn nearer, a little more than the bound rope
  FIELDS(ropeMaterial, ropeBoundMaterial, ropeTextureMode, weightMaterialNorth, weightMaterialSouth, orientWeightCaps, trailColorNorth,
         trailColorSouth, currentMaterial, currentDotsPerMeter, currentMaxDots, currentDotWidth, currentDotLength, currentFlowSpeed,
         currentColor, currentIntensity, currentSeconds, currentFadeSeconds, currentDepthBias)
};

}  // namespace Doduva::Bola
