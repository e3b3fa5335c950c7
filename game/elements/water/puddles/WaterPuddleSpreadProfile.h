// How a puddle, or frost, spreads over the ground: a fast burst, then slowly, with fingers at its edge.
#pragma once

#include "engine/core/Assets.h"
#include "game/Names.h"

namespace Doduva::Bola {

class WaterPuddleSpreadProfile : public Asset {
 public:
  enum class TipStyle : int {
    Glow = 0,
    Ring = 1,
    None = 2
  };  // the edge shines, rings run outward from the middle, or neither

  // Lengths are shares of the puddle's radius.
  float startFraction = 0.06f;
  float fastFraction = 0.72f;  // where the burst ends,
  float fastSeconds = 0.12f;   // after so long
  float slowSeconds = 1;       // from there to full size; 0: at once
  float fingerAmount = 0.6f;   // 0: a circle
  float fingerScale = 2.6f;    // larger: more of them
  float edgeSoftness = 0.07f;
  TipStyle tipStyle = TipStyle::Glow;
  float tipGlow = 1.2f;
  float tipWidth = 0.12f;
  Color tipColor{0.88f, 0.97f, 1};  // of glow and rings
  float ringAmount = 0.9f;
  float ringSeconds = 1.1f;  // from the middle to the edge
  int ringCount = 2;         // 1 or 2
  float ringSpacing = 0.35f;
  float ringWidth = 0.05f;
  bool rippleWorldScale = true;  // ripples are as fine on small puddles as on large ones
  FIELDS(startFraction, fastFraction, fastSeconds, slowSeconds, fingerAmount, fingerScale, edgeSoftness, tipStyle,
         tipGlow, tipWidth, tipColor, ringAmount, ringSeconds, ringCount, ringSpacing, ringWidth, rippleWorldScale)
};

}  // namespace Doduva::Bola
