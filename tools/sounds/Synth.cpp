/*
 * Makes sounds sample by sample and writes them as files. Air, Tone and Strike each return a wave,
 * Mix adds one to another, and Looped joins an end to its beginning. Write then levels the result,
 * halves its rate and stores it as a WAV. A Filter keeps state between samples, so each signal
 * needs one of its own, fed in order.
 */
#include "Synth.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <stdexcept>

namespace Sounds {

// Draws straight lines between the points, which have to be in order of time: with {0, 0} and
// {0.2, 1} a time of 0.05 gives 0.25. Before the first point its value holds, and after the last
// one that one's. There has to be at least one point.
float Line::At(float time) const {
  for (std::size_t i = 1; i < points_.size(); ++i) {
    const auto& [start, from] = points_[i - 1];
    const auto& [end, to] = points_[i];
    if (time < end) return time <= start ? from : from + (to - from) * (time - start) / (end - start);
  }
  return points_.back().second;
}

float Dice::Value() {
  // The upper 24 bits of the state fit a float exactly, so the value is at least 0 and below 1.
  // The same seed gives the same row of numbers.
  state_ = state_ * 1664525u + 1013904223u;
  return static_cast<float>(state_ >> 8) / 16777216.0f;
}

void Filter::Run(float in, float frequency, float q) {
  // The tangent grows without bound towards half of Rate, so the frequency is held below that.
  const float g = std::tan(Pi * std::min(frequency, 0.45f * Rate) / Rate), k = 1 / q;
  const float a = 1 / (1 + g * (g + k));
  const float v1 = a * (s1_ + g * (in - s2_)), v2 = s2_ + g * v1;
  s1_ = 2 * v1 - s1_;
  s2_ = 2 * v2 - s2_;
  low = v2;
  band = k * v1;
  high = in - k * v1 - v2;
}

void Mix(Wave& into, const Wave& added, float at, float gain) {
  // The time must not be negative, as it becomes an unsigned index. Sums may exceed 1; Write
  // brings them down later.
  const auto start = static_cast<std::size_t>(Samples(at));
  into.resize(std::max(into.size(), start + added.size()));
  for (std::size_t i = 0; i < added.size(); ++i) into[start + i] += gain * added[i];
}

Wave Air(Dice& dice, float seconds, const Line& frequency, float q, const Line& loudness) {
  Wave wave = Silence(seconds);
  Filter filter, softer;  // the second takes the hiss away
  for (std::size_t i = 0; i < wave.size(); ++i) {
    const float time = static_cast<float>(i) / Rate;
    filter.Run(dice.Noise(), frequency.At(time), q);
    softer.Run(filter.band, std::max(2.2f * frequency.At(time), 800.0f));
    wave[i] = softer.low * loudness.At(time);
  }
  return wave;
}

Wave Tone(float seconds, const Line& frequency, const Line& loudness, std::initializer_list<float> overtones) {
  Wave wave = Silence(seconds);
  double phase = 0;
  for (std::size_t i = 0; i < wave.size(); ++i) {
    const float time = static_cast<float>(i) / Rate;
    // The phase is summed step by step, so a sliding pitch moves on smoothly; frequency times time
    // would make it jump.
    phase += 2 * Pi * frequency.At(time) / Rate;
    double value = std::sin(phase), number = 2;
    for (const float gain : overtones) value += gain * std::sin(phase * number++);
    wave[i] = static_cast<float>(value) * loudness.At(time);
  }
  return wave;
}

Wave Strike(std::initializer_list<Mode> modes, float pitch, float softness) {
  Wave wave;
  for (const auto& [frequency, seconds, gain] : modes) {
    Wave tone = Silence(seconds * 3);
    for (std::size_t i = 0; i < tone.size(); ++i) {
      const float time = static_cast<float>(i) / Rate;
      // After its seconds a tone has sunk to a tenth, since exp(-2.3) is about 0.1, and after
      // three times as long to a thousandth, where it is cut. softness is the time it takes to set
      // in and has to be above 0.
      tone[i] = gain * std::sin(2 * Pi * frequency * pitch * time) * std::exp(-2.3f * time / seconds) *
                std::min(time / softness, 1.0f);
    }
    Mix(wave, tone);
  }
  return wave;
}

Wave Looped(const Wave& wave, float overlap) {
  const auto count = static_cast<std::size_t>(Samples(overlap));
  Wave loop(wave.begin(), wave.end() - static_cast<std::ptrdiff_t>(count));
  for (std::size_t i = 0; i < count; ++i) {
    const float share = static_cast<float>(i) / static_cast<float>(count);
    // The first sample comes wholly from just after the cut, so the loop's end runs on into its
    // beginning. The squares of the two roots add up to 1, which keeps the power even for unlike
    // sounds. The wave has to be at least twice as long as the overlap.
    loop[i] = loop[i] * std::sqrt(share) + wave[loop.size() + i] * std::sqrt(1 - share);
  }
  return loop;
}

// ---- Files -------------------------------------------------------------------------------------

namespace {
// Mean power over the loudest fifth of a second: deep tones count less, bright ones a little more.
float Loudness(const Wave& wave) {
  Filter deep, bright;
  const auto window = static_cast<std::size_t>(Samples(0.2f));
  std::vector<double> sums{0};
  for (const float sample : wave) {
    deep.Run(sample, 90, 0.5f);
    bright.Run(deep.high, 1700, 0.7f);
    const double heard = deep.high + 0.58 * bright.high;
    sums.push_back(sums.back() + heard * heard);
  }
  double most = 0;
  for (std::size_t end = 1; end < sums.size(); ++end)
    most = std::max(most, sums[end] - sums[end > window ? end - window : 0]);
  // A sound shorter than the window is still divided by the whole window and so counts as quieter.
  // The 1e-12 makes silence -120 instead of minus infinity.
  return static_cast<float>(10 * std::log10(most / static_cast<double>(window) + 1e-12));
}

float Peak(const Wave& wave) {
  float peak = 0;
  for (const float sample : wave) peak = std::max(peak, std::abs(sample));
  return peak;
}

// Every second sample of what lies below 10 kHz.
Wave Halved(const Wave& wave, bool loops) {
  constexpr int reach = 31;
  constexpr float cut = 2 * 10000.0f / Rate;
  const int size = static_cast<int>(wave.size());
  Wave half;
  for (int i = 0; i < size; i += 2) {
    float sum = 0;
    for (int k = -reach; k <= reach; ++k) {
      // A loop is filtered across its seam: of 100 samples, -3 becomes 97. Otherwise what lies
      // outside counts as silence.
      const int at = loops ? ((i + k) % size + size) % size : i + k;
      if (at < 0 || at >= size) continue;
      const float sinc = k == 0 ? cut : std::sin(Pi * cut * static_cast<float>(k)) / (Pi * static_cast<float>(k));
      const float window = 0.5f + 0.5f * std::cos(Pi * static_cast<float>(k) / (reach + 1));
      sum += wave[static_cast<std::size_t>(at)] * sinc * window;
    }
    half.push_back(sum);
  }
  return half;
}

void RoundOff(Wave& wave) {
  const auto fade = [&](float seconds, auto at) {
    const int count = std::min(Samples(seconds), static_cast<int>(wave.size()) / 2);
    for (int i = 0; i < count; ++i)
      at(i) *= 0.5f - 0.5f * std::cos(Pi * static_cast<float>(i) / static_cast<float>(count));
  };
  fade(0.0015f, [&](int i) -> float& { return wave[static_cast<std::size_t>(i)]; });
  fade(0.012f, [&](int i) -> float& { return wave[wave.size() - 1 - static_cast<std::size_t>(i)]; });
}

void WriteWav(const std::string& file, const Wave& wave) {
  constexpr std::uint32_t rate = Rate / 2;
  const auto bytes = static_cast<std::uint32_t>(wave.size() * 2);
  std::ofstream out(file, std::ios::binary);
  const auto put = [&](std::uint32_t value, int count) {
    for (int i = 0; i < count; ++i) out.put(static_cast<char>(value >> (8 * i)));
  };
  out << "RIFF";
  put(36 + bytes, 4);
  out << "WAVEfmt ";
  put(16, 4), put(1, 2), put(1, 2), put(rate, 4), put(rate * 2, 4), put(2, 2), put(16, 2);
  out << "data";
  put(bytes, 4);
  for (const float sample : wave)
    put(static_cast<std::uint16_t>(static_cast<std::int16_t>(std::lround(sample * 32767))), 2);
  if (!out) throw std::runtime_error(file + " can't be written");
}
}  // namespace

Written Write(const std::string& folder, const std::string& name, Wave wave, float loudness, bool loops) {
  constexpr float knee = 0.6f;  // what is louder is pressed softly below 0.85
  // A loop skips this, as a trimmed or faded end would be heard at its seam.
  if (!loops) {
    Filter deep;
    for (float& sample : wave) deep.Run(sample, 45, 0.6f), sample = deep.high;
    const float quiet = Peak(wave) * 0.004f;
    while (!wave.empty() && std::abs(wave.back()) < quiet) wave.pop_back();
    RoundOff(wave);
  }
  // Pressing the peaks lowers the loudness again, so the gain is worked out anew in each pass to
  // come closer.
  for (int pass = 0; pass < 4; ++pass) {
    const float gain = std::pow(10.0f, (loudness - Loudness(wave)) / 20);
    for (float& sample : wave) {
      const float size = std::abs(sample * gain);
      // A size of 1 becomes 0.6 + 0.25 * tanh(1.6), about 0.83.
      const float pressed = size < knee ? size : knee + 0.25f * std::tanh((size - knee) / 0.25f);
      sample = std::copysign(pressed, sample);
    }
  }
  const Wave half = Halved(wave, loops);
  const std::string file = folder + "/" + name + ".wav";
  // The name may hold folders of its own.
  std::filesystem::create_directories(std::filesystem::path(file).parent_path());
  WriteWav(file, half);
  return {name, static_cast<float>(half.size()) * 2 / Rate, 20 * std::log10(Peak(half)), Loudness(wave)};
}

}  // namespace Sounds
