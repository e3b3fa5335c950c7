/*
 * Works out the mouth's six weights for a moment from a cue sheet, keeping no state between calls.
 * Each valid cue fades in and out round its edges, and silence takes whatever share the cues
 * leave.
 */
#include "game/people/face/lips/LipSyncTimeline.h"

#include "game/people/face/lips/LipSyncCueSheet.h"

namespace Doduva {

namespace {
constexpr std::size_t Silence = static_cast<std::size_t>(LipSyncViseme::Sil);

// From 0 to 1 over a time whose middle is given.
float Ramp(float seconds, float middle, float width) {
  // With middle 1 and width 0.2 it rises from 0.9 to 1.1 s; without a width it jumps at the
  // middle.
  return width > 0 ? SmoothStep01((seconds - middle) / width + 0.5f) : seconds >= middle ? 1.0f : 0.0f;
}
}  // namespace

LipSyncWeights LipSyncTimeline::Evaluate(const LipSyncCueSheet* sheet, float seconds) {
  LipSyncWeights weights{};
  float spoken = 0;
  if (sheet) {
    for (const LipSyncCue& cue : sheet->cues) {
      if (cue.start >= cue.end || cue.viseme < LipSyncViseme::A || cue.viseme >= LipSyncViseme::Sil) continue;
      const auto touches = [&](float LipSyncCue::*edge, float at) {
        return std::any_of(sheet->cues.begin(), sheet->cues.end(), [&](const LipSyncCue& other) {
          return &other != &cue && std::abs(other.*edge - at) < 0.001f;
        });
      };
      // Cues that touch fade over the same width round the same moment, so their shares add up to
      // 1 there and silence doesn't flicker in between.
      const float in = touches(&LipSyncCue::end, cue.start) ? sheet->crossfadeSeconds : sheet->attackSeconds;
      const float out = touches(&LipSyncCue::start, cue.end) ? sheet->crossfadeSeconds : sheet->releaseSeconds;
      const float share = std::min(Ramp(seconds, cue.start, in), 1 - Ramp(seconds, cue.end, out));
      float& weight = weights[static_cast<std::size_t>(cue.viseme)];
      weight = std::min(weight + share * cue.weight, 100.0f);
      spoken += share;
    }
  }
  weights[Silence] = 100 * Clamp01(1 - spoken);
  return weights;
}

}  // namespace Doduva
