#pragma once

#include "game/rope/coil/CylinderSurface.h"

namespace Doduva::Bola::Sim {

// How much of a surface the coil covers by now.
struct WrapCoverage {
  CylinderSurface surface;
  float zMin = 0, zMax = 0;  // the covered band, axial coordinates
  float progress01 = 0;      // of the wrap
};

}  // namespace Doduva::Bola::Sim
