// A bola in a whirl of its own: streaks wind round its flying rope, blades of air circle its weights.
#pragma once

#include "game/elements/BolaTrailedLookProfile.h"

namespace Doduva::Bola {

class BolaWindLookProfile : public BolaTrailedLookProfile {
 public:
  BolaWindLookProfile() : BolaTrailedLookProfile(0.13f, 0.04f, {0.749f, 1, 0.902f, 0.75f}, {0.435f, 0.941f, 0.753f, 0}) {}

  bool weightOrbs = true;
  bool ropeHelix = true;
  FIELDS_AFTER(BolaTrailedLookProfile, weightOrbs, ropeHelix)
};

}  // namespace Doduva::Bola
