// A bola in a whirl of its own: streaks wind round its flying rope, blades of air circle its weights.
#pragma once

#include "game/elements/look/BolaTrailedLookProfile.h"

namespace Doduva::Bola {

class BolaWindLookProfile : public BolaTrailedLookProfile {
 public:
  BolaWindLookProfile()
      : BolaTrailedLookProfile(0.13f, 0.04f, {0.749f, 1, 0.902f, 0.75f}, {0.435f, 0.941f, 0.753f, 0}) {}

  // ---- The drag line; widths and lengths in widths of the line, speeds in real time
  std::shared_ptr<Material> dragFxMaterial;  // none: only the line
  int dragFxTextureSize = 128;               // pixels, 32..256
  float dragCoreGlow = 1;                    // 0..1
  Color dragCoreGlowColor{0.435f, 0.941f, 0.753f};
  float dragCenterLineWidth = 0.35f;  // 0: none
  Color dragCenterLineColor{0.957f, 1, 0.98f, 0.9f};
  int dragHelixCount = 5;    // streaks that wind round it, 0..8
  float dragHelixSpeed = 3;  // turns/s
  float dragHelixAmplitude = 1.2f, dragHelixWavelength = 7;
  float dragHelixFrontWidth = 0.42f, dragHelixBackWidth = 0.28f;
  Color dragHelixFrontColor{0.957f, 1, 0.98f, 0.95f}, dragHelixBackColor{0.247f, 0.812f, 0.596f, 0.45f};
  float dragHelixStep = 0.25f;  // from point to point, 0.1..1
  bool dragEndOrbs = true;      // a dark ball with a turning spiral at each end
  float dragEndOrbSize = 5;
  float dragEndOrbSpin = 2.3f;  // turns/s
  Color dragOrbHighlightColor{0.184f, 0.541f, 0.408f}, dragOrbMidColor{0.059f, 0.29f, 0.216f};
  Color dragOrbEdgeColor{0.016f, 0.149f, 0.106f}, dragOrbShadowColor{0, 0, 0, 0.35f};
  Color dragSpiralColor{0.749f, 1, 0.902f};
  Color dragCrescentColorA{0.957f, 1, 0.98f}, dragCrescentColorB{0.435f, 0.941f, 0.753f};

  // ---- In flight; likewise in widths of the rope
  bool weightOrbs = true;
  bool ropeHelix = true;
  int ropeHelixCount = 2;
  float ropeHelixSpeed = 1.6f;  // turns/s from weight to weight
  float ropeHelixAmplitude = 1.1f, ropeHelixWavelength = 7;
  float ropeHelixFrontWidth = 0.42f, ropeHelixBackWidth = 0.3f;
  Color ropeHelixFrontColor{0.957f, 1, 0.98f, 0.85f}, ropeHelixBackColor{0.247f, 0.812f, 0.596f, 0.47f};
  FIELDS_AFTER(BolaTrailedLookProfile, dragFxMaterial, dragFxTextureSize, dragCoreGlow, dragCoreGlowColor,
               dragCenterLineWidth, dragCenterLineColor, dragHelixCount, dragHelixSpeed, dragHelixAmplitude,
               dragHelixWavelength, dragHelixFrontWidth, dragHelixBackWidth, dragHelixFrontColor, dragHelixBackColor,
               dragHelixStep, dragEndOrbs, dragEndOrbSize, dragEndOrbSpin, dragOrbHighlightColor, dragOrbMidColor,
               dragOrbEdgeColor, dragOrbShadowColor, dragSpiralColor, dragCrescentColorA, dragCrescentColorB,
               weightOrbs, ropeHelix, ropeHelixCount, ropeHelixSpeed, ropeHelixAmplitude, ropeHelixWavelength,
               ropeHelixFrontWidth, ropeHelixBackWidth, ropeHelixFrontColor, ropeHelixBackColor)

  void OnLoaded() override;
  mutable std::shared_ptr<Texture> glow;  // of everything that moves in it, painted while it is read
};

}  // namespace Doduva::Bola
