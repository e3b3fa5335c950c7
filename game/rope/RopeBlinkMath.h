// A rope blinks while the field that its element left on the ground is alive.
#pragma once

namespace Doduva::Bola::Sim {

class RopeBlinkMath {
 public:
  static float Wave01(float elapsed, float frequency);  // seconds, Hz; steadily 1 without a frequency
  static float Intensity(float min, float max, float wave01);
  // Whether a rope needs a colour of its own beside its material's.
  static bool NeedsPropertyBlock(bool tinted, bool blinking) { return tinted || blinking; }
};

}  // namespace Doduva::Bola::Sim
