// How the looks of a frozen bola change with time.
#pragma once

#include "game/Names.h"

namespace Doduva::Bola {

class BolaIceLookProfile;

class IceBolaLookFeature {
 public:
  static float FrostOpacity(const BolaIceLookProfile& look, float secondsSinceBound);  // 0..1
  static float FrostWidth(const BolaIceLookProfile& look, float secondsSinceBound);    // m
};

}  // namespace Doduva::Bola
