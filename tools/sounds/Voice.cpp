#include "Voice.h"

#include <algorithm>
#include <cmath>
#include <complex>

namespace Sounds {

namespace {
using Complex = std::complex<float>;
constexpr int Stride = 64;           // samples between two looks at the mouth
constexpr float Highest = 7500;      // Hz: no overtones above
constexpr float SoftAbove = 4300;    // Hz: from here on they are weaker, so that no voice is shrill
constexpr float BreathBelow = 3000;  // Hz: breath is air, not hiss

float Glide(float from, float to, float share) { return from + (to - from) * share * share * (3 - 2 * share); }

Moment At(const std::vector<Moment>& moments, float time) {
  const auto next =
      std::find_if(moments.begin(), moments.end(), [&](const Moment& moment) { return moment.at > time; });
  if (next == moments.begin()) return moments.front();
  if (next == moments.end()) return moments.back();
  const Moment &a = *(next - 1), &b = *next;
  const float share = (time - a.at) / (b.at - a.at);
  const auto glide = [&](float from, float to) { return Glide(from, to, share); };
  return {time,
          {glide(a.mouth.first, b.mouth.first), glide(a.mouth.second, b.mouth.second),
           glide(a.mouth.third, b.mouth.third), glide(a.mouth.closed, b.mouth.closed)},
          glide(a.pitch, b.pitch),
          glide(a.voice, b.voice),
          glide(a.breath, b.breath)};
}

struct Formant {
  float frequency, width;  // Hz
};
std::vector<Formant> FormantsOf(const Mouth& mouth, float size, float pitch) {
  // High voices open the mouth until it rings with them.
  return {{std::max(mouth.first * size, pitch * 1.03f), 95 + 120 * mouth.closed},
          {std::max(mouth.second * size, pitch * 1.5f), 120 + 150 * mouth.closed},
          {mouth.third * size, 190},
          {3400 * size, 260},
          {4500 * size, 320}};
}

// What the mouth does to one overtone. Above its five formants a throat has many more, which hold the highest tones up;
// a chain of digital filters at ten thousand samples a second does the same.
Complex Shape(const std::vector<Formant>& formants, float frequency, float size) {
  const float rate = 10000 * size;
  const Complex delay = std::polar(1.0f, -2 * Pi * std::min(frequency / rate, 0.5f));
  Complex gain = 1;
  for (const auto& [middle, width] : formants) {
    const float fade = std::exp(-Pi * width / rate), b = 2 * fade * std::cos(2 * Pi * middle / rate), c = -fade * fade;
    gain *= (1 - b - c) / (1.0f - b * delay - c * delay * delay);
  }
  return gain;
}

std::vector<Complex> Overtones(const Mouth& mouth, float size, float pitch, float voice) {
  const auto formants = FormantsOf(mouth, size, pitch);
  std::vector<Complex> tones;
  float power = 0;
  for (int k = 1; static_cast<float>(k) * pitch < Highest; ++k) {
    const float frequency = static_cast<float>(k) * pitch;
    const float soft = 1 / (1 + std::pow(frequency / SoftAbove, 4.0f)),
                nose = 1 / (1 + mouth.closed * std::pow(frequency / 700, 2.0f));
    tones.push_back(Shape(formants, frequency, size) * soft * nose / std::pow(static_cast<float>(k), 0.6f));
    power += std::norm(tones.back());
  }
  for (Complex& tone : tones) tone *= voice / std::sqrt(power);
  return tones;
}
}  // namespace

Wave Say(const Speaker& speaker, Dice& dice, const std::vector<Moment>& moments) {
  Wave wave = Silence(moments.back().at);
  std::vector<Complex> from, to;
  std::vector<Filter> breathBands(4);
  Filter softBreath;
  double phase = 0;
  float pitch = speaker.pitch, drift = 0, shimmer = 1;
  Moment now = moments.front();
  std::vector<Formant> formants;
  for (std::size_t i = 0; i < wave.size(); ++i) {
    const float time = static_cast<float>(i) / Rate;
    if (i % Stride == 0) {
      now = At(moments, time);
      drift += 0.06f * dice.Noise() - 0.02f * drift;
      const float wobble = speaker.wobble * std::min(time * 3, 1.0f) * std::sin(2 * Pi * 6.2f * time);
      pitch = speaker.pitch * std::exp2((now.pitch + drift + wobble) / 12);
      shimmer = 1 + 0.06f * dice.Noise();
      formants = FormantsOf(now.mouth, speaker.mouthSize, pitch);
      from = to.empty() ? Overtones(now.mouth, speaker.mouthSize, pitch, now.voice) : to;
      to = Overtones(now.mouth, speaker.mouthSize, pitch, now.voice * shimmer);
    }
    phase += 2 * Pi * pitch / Rate;
    const float share = static_cast<float>(i % Stride) / Stride;
    const Complex turn(static_cast<float>(std::cos(phase)), static_cast<float>(std::sin(phase)));
    Complex at = turn;
    float voiced = 0;
    for (std::size_t k = 0; k < std::max(from.size(), to.size()); ++k, at *= turn) {
      const Complex a = k < from.size() ? from[k] : 0, b = k < to.size() ? to[k] : 0;
      voiced += ((a + (b - a) * share) * at).real();
    }
    voiced *= 1 - speaker.growl * (0.5f + 0.5f * static_cast<float>(std::cos(phase / 2)));

    const float noise = dice.Noise();
    float breath = 0;
    for (std::size_t k = 0; k < breathBands.size(); ++k) {
      breathBands[k].Run(noise, formants[k].frequency, 3);
      breath += breathBands[k].band * (k == 0 ? 0.5f : 1.0f);
    }
    softBreath.Run(breath, BreathBelow);
    const float pulse = 0.7f + 0.3f * static_cast<float>(std::cos(phase));
    wave[i] = voiced + softBreath.low * 1.5f * (now.breath + speaker.breath * now.voice * pulse);
  }
  return wave;
}

}  // namespace Sounds
