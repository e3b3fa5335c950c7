/*
 * Turns time into a sway, and a hue into a colour.
 */
#include "game/gimmicks/shows/DanceFloorMath.h"

namespace Doduva {

DanceFloorMath::Sway DanceFloorMath::EvaluateDanceSway(float time, float yawAmpDeg, float yawHz, float bounceAmp,
                                                       float bounceHz) {
  // Without its sign, each half wave is a whole bounce: at 1 Hz the lift peaks at 0.5 s.
  return {std::sin(2 * Pi * yawHz * time) * yawAmpDeg, std::abs(std::sin(Pi * bounceHz * time)) * bounceAmp};
}

Color DanceFloorMath::HueToColor(float hue, float saturation, float value) {
  return HsvToRgb(Repeat(hue, 1), Clamp01(saturation), std::max(value, 0.0f));
}

}  // namespace Doduva
