// A frozen bola: gems that tumble on a thick rope, and frost that creeps along it once it is bound.
#pragma once

#include "engine/core/SceneObject.h"
#include "game/elements/look/BolaTrailedLookProfile.h"

namespace Doduva::Bola {

class BolaIceLookProfile : public BolaTrailedLookProfile {
 public:
  BolaIceLookProfile() : BolaTrailedLookProfile(0.16f, 0.09f, {0.95f, 0.99f, 1, 0.85f}, {0.55f, 0.85f, 1, 0}) {}

  bool gemWeights = true;  // crystals instead of balls
  std::shared_ptr<Material>
      weightBoundMaterial;                // drawn nearer, so that they show on the ice; the flying ones' unless set
  float gemTumbleDegPerSec = 420;         // in flight, real time
  float ropeWidthScale = 1.3f;            // 0.5..2.5
  Ref<SceneObject> weightFlightFxPrefab;  // the element's unless set
  float weightFlightFxScale = 0;          // 0: the element's

  // ---- The drag line freezes toward the finger; lengths on the drawing plane, times real
  std::shared_ptr<Material> dragShardMaterial;            // of shards and twinkles; none: no shards
  float dragShardLength = 0.07f, dragShardWidth = 0.04f;  // m along and across the line
  float dragShardSpacing = 0.1f;                          // m from middle to middle
  float dragShardEndMargin = 0.02f;                       // m from the balls at the ends
  float dragRevealSpeed = 2.2f;                           // m/s
  float dragShardAppearSeconds = 0.16f;                   // of each, a little too large at first
  float dragShardFlash = 0.9f;                            // 0..1 white as it freezes
  Color dragShardLightColor{0.86f, 0.97f, 1, 0.95f}, dragShardDarkColor{0.45f, 0.75f, 0.95f, 0.9f}, dragShardCoreColor;
  float dragShardOutline = 0.22f;  // share of its half width; 0: none
  Color dragShardOutlineColor{1, 1, 1, 0.9f};
  float dragShardHaloScale = 1.1f;                              // share of its length; 0: none
  float dragShardBobRadians = 0.06f, dragShardBobSpeed = 2.2f;  // that each sways; rad/s
  float dragCoreWidth = 0.0084f;                                // m of the frozen line
  Color dragCoreColor{0.65f, 0.87f, 0.98f, 0.95f}, dragCoreCenterColor{0.96f, 0.99f, 1};
  float dragCoreCenterRatio = 0.38f;  // share of that width
  float dragGlowWidth = 0.14f;        // m; 0: none
  Color dragGlowColor{0.5f, 0.83f, 1, 0.3f};
  float dragFrontGlowRadius = 0.064f;  // m where it is freezing; 0: none
  Color dragFrontGlowColor{1, 1, 1, 0.95f};
  float dragFrontSparkPerSecond = 36;   // thrown off there; 0: none
  float dragFrontSparkLife = 0.45f;     // s, more or less
  float dragFrontSparkSpeed = 0.12f;    // m/s
  float dragFrontSparkGravity = 0.16f;  // m/s²
  float dragFrontSparkSize = 0.02f;     // m
  float dragEndGlowRadius = 0.11f;      // m round the balls; 0: none
  Color dragEndGlowColor{0.5f, 0.83f, 1, 0.35f};
  float dragSparkleSpeed = 1.1f;                          // m/s of a bright band along the shards; 0: it stands
  float dragSparkleBand = 0.14f, dragSparkleGap = 0.25f;  // m of it, and to the next
  Color dragSparkleColor;
  float dragTwinklePerMeter = 12;                             // small stars; 0: none
  float dragTwinkleSize = 0.02f, dragTwinkleSpread = 0.035f;  // m, the latter from the line
  float dragTwinklePeriod = 0.9f;                             // s
  float dragTwinkleGlow = 0.5f;                               // 0..1

  // ---- Bound
  std::shared_ptr<Material> frostMaterial;                                          // none: no frost
  float frostStartWidth = 0.05f, frostWidth = 0.15f;                                // m
  float frostGrowSeconds = 0.5f, frostHoldSeconds = 1.2f, frostFadeSeconds = 0.8f;  // real time
  float frostOpacity = 0.9f;
  FIELDS_AFTER(BolaTrailedLookProfile, gemWeights, weightBoundMaterial, gemTumbleDegPerSec, ropeWidthScale,
               weightFlightFxPrefab, weightFlightFxScale, dragShardMaterial, dragShardLength, dragShardWidth,
               dragShardSpacing, dragShardEndMargin, dragRevealSpeed, dragShardAppearSeconds, dragShardFlash,
               dragShardLightColor, dragShardDarkColor, dragShardCoreColor, dragShardOutline, dragShardOutlineColor,
               dragShardHaloScale, dragShardBobRadians, dragShardBobSpeed, dragCoreWidth, dragCoreColor,
               dragCoreCenterColor, dragCoreCenterRatio, dragGlowWidth, dragGlowColor, dragFrontGlowRadius,
               dragFrontGlowColor, dragFrontSparkPerSecond, dragFrontSparkLife, dragFrontSparkSpeed,
               dragFrontSparkGravity, dragFrontSparkSize, dragEndGlowRadius, dragEndGlowColor, dragSparkleSpeed,
               dragSparkleBand, dragSparkleGap, dragSparkleColor, dragTwinklePerMeter, dragTwinkleSize,
               dragTwinkleSpread, dragTwinklePeriod, dragTwinkleGlow, frostMaterial, frostStartWidth, frostWidth,
               frostGrowSeconds, frostHoldSeconds, frostFadeSeconds, frostOpacity)
};

}  // namespace Doduva::Bola
