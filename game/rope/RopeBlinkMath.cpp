/*
 * Turns elapsed time into a sine wave from 0 to 1 and maps that onto an intensity range.
 */
#include "game/rope/RopeBlinkMath.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Maths.h"

namespace Doduva::Bola::Sim {

using namespace Engine;

float RopeBlinkMath::Wave01(float elapsed, float frequency) {
  if (frequency <= 0.0f) return 1.0f;
  // At 2 Hz it starts at 0.5 and peaks after 0.125 s.
  return 0.5f + 0.5f * std::sin(2.0f * Pi * Repeat(elapsed * frequency, 1.0f));
}

float RopeBlinkMath::Intensity(float min, float max, float wave01) {
  return Lerp(std::max(min, 0.0f), std::max(max, 0.0f), wave01);
}

}  // namespace Doduva::Bola::Sim
