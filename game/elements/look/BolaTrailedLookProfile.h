// A look whose flying weights may trail something of their own.
#pragma once

#include "game/elements/look/BolaLookProfile.h"

namespace Doduva::Bola {

class BolaTrailedLookProfile : public BolaLookProfile {
 public:
  bool overrideTrail = true;                // off: the tuning's trail
  std::shared_ptr<Material> trailMaterial;  // the tuning's unless set
  float trailTime = 0.15f;                  // s until a point has faded
  float trailStartWidth = 0.08f;            // m
  float trailEndWidth = 0;
  Color trailColorStart, trailColorEnd{1, 1, 1, 0};
  FIELDS_AFTER(BolaLookProfile, overrideTrail, trailMaterial, trailTime, trailStartWidth, trailEndWidth,
               trailColorStart, trailColorEnd)

 protected:
  BolaTrailedLookProfile(float time, float width, Color start, Color end)
      : trailTime(time), trailStartWidth(width), trailColorStart(start), trailColorEnd(end) {}
};

}  // namespace Doduva::Bola
