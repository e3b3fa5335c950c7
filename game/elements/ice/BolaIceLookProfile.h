// A frozen bola: gems that tumble on a thick rope, and frost that creeps along it once it is bound.
#pragma once

#include "engine/core/SceneObject.h"
#include "game/elements/BolaTrailedLookProfile.h"

namespace Doduva::Bola {

class BolaIceLookProfile : public BolaTrailedLookProfile {
 public:
  BolaIceLookProfile() : BolaTrailedLookProfile(0.16f, 0.09f, {0.95f, 0.99f, 1, 0.85f}, {0.55f, 0.85f, 1, 0}) {}

  bool gemWeights = true;                         // crystals instead of balls
  std::shared_ptr<Material> weightBoundMaterial;  // drawn nearer, so that they show on the ice; the flying ones' unless set
  float gemTumbleDegPerSec = 420;                 // in flight, real time
  float ropeWidthScale = 1.3f;                    // 0.5..2.5
  Ref<SceneObject> weightFlightFxPrefab;          // the element's unless set
  float weightFlightFxScale = 0;                  // 0: the element's

  std::shared_ptr<Material> frostMaterial;        // none: no frost
  float frostStartWidth = 0.05f, frostWidth = 0.15f;  // m
  float frostGrowSeconds = 0.5f, frostHoldSeconds = 1.2f, frostFadeSeconds = 0.8f;  // real time
  float frostOpacity = 0.9f;
  FIELDS_AFTER(BolaTrailedLookProfile, gemWeights, weightBoundMaterial, gemTumbleDegPerSec, ropeWidthScale, weightFlightFxPrefab,
               weightFlightFxScale, frostMaterial, frostStartWidth, frostWidth, frostGrowSeconds, frostHoldSeconds, frostFadeSeconds,
               frostOpacity)
};

}  // namespace Doduva::Bola
