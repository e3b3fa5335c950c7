// What is done to the finished picture.
#pragma once

#include "engine/core/Assets.h"
#include "game/Names.h"

namespace Doduva {

class VolumeProfile : public Asset {
 public:
  float bloom = 0.15f;          // strength of the glow round bright things; 0: none
  float bloomThreshold = 1.1f;  // brightness from which on they glow
  FIELDS(bloom, bloomThreshold)
};

}  // namespace Doduva
