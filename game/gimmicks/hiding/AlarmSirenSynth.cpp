/*
 * Computes one second of siren sample by sample and keeps the clip in a per-run cache, so the
 * first GetClip pays for the synthesis and later ones share the result.
 */
#include "game/gimmicks/hiding/AlarmSirenSynth.h"

#include "engine/base/Maths.h"
#include "engine/core/PerRun.h"
#include "engine/sound/Sound.h"

namespace Doduva {

namespace {
constexpr int SampleRate = 22050;
constexpr float LoopSeconds = 1, FullTurn = 2 * Pi;

PerRun<std::shared_ptr<AudioClip>> cached;

float Howl(float t) {
  constexpr float centerHz = 900, swingHz = 350, drive = 2.5f;
  // The integral of 900 + 350·sin(2πt) Hz: the pitch swings between 550 and 1250. After a second
  // both terms are back on whole turns, so the loop joins without a click.
  const float phase = FullTurn * centerHz * t + swingHz * (1 - std::cos(FullTurn * t));
  return std::tanh(drive * std::sin(phase)) * 0.55f + std::sin(3 * phase) * 0.15f;
}

float Bell(float t) {
  constexpr float strike = 0.05f, decay = 0.018f;  // s
  // Seconds since the latest strike, 20 of them a second; 0.12 gives 0.02.
  const float since = t - std::floor(t / strike) * strike;
  const auto partial = [&](float hz) { return std::sin(FullTurn * hz * since); };
  return std::exp(-since / decay) * (0.5f * partial(2400) + 0.3f * partial(3300) + 0.2f * partial(5100));
}
}  // namespace

float AlarmSirenSynth::Sample(float t) { return Clamp(0.6f * Howl(t) + 0.35f * Bell(t), -1.0f, 1.0f); }

std::shared_ptr<AudioClip> AlarmSirenSynth::GetClip() {
  if (*cached) return *cached;
  std::vector<float> samples(static_cast<std::size_t>(SampleRate * LoopSeconds));
  for (std::size_t i = 0; i < samples.size(); ++i) samples[i] = Sample(static_cast<float>(i) / SampleRate);
  return *cached = std::make_shared<AudioClip>("AlarmSiren_Synth", SampleRate, samples);
}

}  // namespace Doduva
