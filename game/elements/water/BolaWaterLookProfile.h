// A bola like a bath toy: clear weights full of water with something colourful in them.
#pragma once

#include "engine/core/SceneObject.h"
#include "game/elements/look/BolaTrailedLookProfile.h"

namespace Doduva::Bola {

class BolaWaterLookProfile : public BolaTrailedLookProfile {
 public:
  BolaWaterLookProfile() : BolaTrailedLookProfile(0.15f, 0.08f, {0.85f, 0.96f, 1, 0.9f}, {0.3f, 0.68f, 1, 0}) {}

  std::shared_ptr<Material> weightInsidesMaterial;  // none: only the shell
  bool orientWeights = true;                        // the toys' tops look along the rope
  float ropeWidthScale = 1;                         // 0.5..2.5
  Ref<SceneObject> bindFxPrefab;                    // the element's unless set
  float bindFxScale = 0;                            // 0: the element's
  FIELDS_AFTER(BolaTrailedLookProfile, weightInsidesMaterial, orientWeights, ropeWidthScale, bindFxPrefab, bindFxScale)
};

}  // namespace Doduva::Bola
