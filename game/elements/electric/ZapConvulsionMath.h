// How an electrified body shakes: hard at first, then less and less.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class ZapConvulsionMath {
 public:
  static float Torque01(float t, float freqHz, float phase) {
    return std::sin(2 * Pi * std::max(freqHz, 0.0f) * t + phase);
  }  // −1..1
  static float Envelope01(float elapsed, float duration) { return duration <= 0 ? 0 : 1 - Clamp01(elapsed / duration); }
  static bool Active(float elapsed, float duration) { return duration > 0 && elapsed < duration; }
};

}  // namespace Doduva::Bola
