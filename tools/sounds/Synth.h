// What sounds are made of. Everything is computed at 44100 Hz and written at half of that.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <utility>
#include <vector>

namespace Sounds {

inline constexpr int Rate = 44100;
inline constexpr float Pi = 3.14159265f;
using Wave = std::vector<float>;

inline int Samples(float seconds) { return static_cast<int>(seconds * Rate); }
inline Wave Silence(float seconds) { return Wave(static_cast<std::size_t>(Samples(seconds))); }

// A value over time, in s: straight from point to point, then held.
class Line {
 public:
  Line(float value) : points_{{0.0f, value}} {}
  Line(std::initializer_list<std::pair<float, float>> points) : points_(points) {}
  float At(float time) const;

 private:
  std::vector<std::pair<float, float>> points_;
};

class Dice {  // the same seed gives the same sound
 public:
  explicit Dice(std::uint32_t seed) : state_(seed * 2654435761u + 1013904223u) {}
  float Value();  // 0..1
  float Range(float low, float high) { return low + (high - low) * Value(); }
  float Noise() { return 2 * Value() - 1; }

 private:
  std::uint32_t state_;
};

// One filter with three outputs, whose frequency may change with every sample.
class Filter {
 public:
  float low = 0, band = 0, high = 0;  // the band has gain 1 at its middle
  void Run(float in, float frequency, float q = 0.7f);

 private:
  float s1_ = 0, s2_ = 0;
};

void Mix(Wave& into, const Wave& added, float at = 0, float gain = 1);  // at: s

// Noise in a band that moves, loudness over time.
Wave Air(Dice& dice, float seconds, const Line& frequency, float q, const Line& loudness);
// A tone with some overtones, whose pitch moves.
Wave Tone(float seconds, const Line& frequency, const Line& loudness, std::initializer_list<float> overtones = {});
// Something solid that is struck: each of its tones dies away in its own time.
struct Mode {
  float frequency, seconds, gain;
};
Wave Strike(std::initializer_list<Mode> modes, float pitch = 1, float softness = 0.001f);  // softness: s of the attack

// The end flows into the beginning.
Wave Looped(const Wave& wave, float overlap);

// Brings it to a loudness in decibels, as an ear hears it over a fifth of a second, rounds off its ends and writes it.
struct Written {
  std::string name;
  float seconds, peak, loudness;  // dB
};
Written Write(const std::string& folder, const std::string& name, Wave wave, float loudness, bool loops = false);

}  // namespace Sounds
