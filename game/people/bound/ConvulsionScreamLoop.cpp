/*
 * Counts down the time left to scream and, within it, plays a randomly rolled clip whenever the
 * next start is due. Begin sets or lengthens that time, Tick spends it, and Stop clears it but
 * keeps the pitch, so that a person sounds the same the next time.
 */
#include "game/people/bound/ConvulsionScreamLoop.h"

#include "engine/base/Random.h"
#include "engine/sound/Sound.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/sound/SeManager.h"

namespace Doduva::Bola {

namespace {
constexpr float MinRemainingToScream = 0.15f, FirstScreamStagger = 0.15f;  // s

float Spread(float usual, float jitter, float least) {
  return std::max(usual + std::abs(jitter) * Random::Range(-1.0f, 1.0f), least);
}
}  // namespace

bool ConvulsionScreamLoop::Begin(Element element, ClipResolver resolver, float seconds, float volume, float interval,
                                 float intervalJitter, float pitchJitter) {
  if (!element || !resolver || !resolver(element.get(), 0)) return false;
  const bool isRunning = IsPlaying();
  element_ = std::move(element);
  resolver_ = resolver;
  volume_ = volume;
  interval_ = interval;
  intervalJitter_ = intervalJitter;
  // The longer time wins, not the sum: with 0.4 s left, a call for 1 s gives 1 s.
  remaining_ = std::max({remaining_, seconds, 0.05f});
  if (!pitch_) pitch_ = Spread(1, pitchJitter, 0.1f);
  // A running loop keeps its clock and its next start, so that repeated calls don't set off a new
  // scream each time.
  if (isRunning) return true;
  elapsed_ = 0;
  nextTime_ = Random::Range(0.0f, FirstScreamStagger);  // nobody screams in unison
  return true;
}

void ConvulsionScreamLoop::Tick(float dt) {
  if (!IsPlaying()) return;
  elapsed_ += dt;
  remaining_ -= dt;
  if (ShouldPlayScream(elapsed_, nextTime_, remaining_, MinRemainingToScream)) {
    const auto clip = resolver_(element_.get(), Random::Range(0.0f, 1.0f));
    // With interval 0, a clip of 1.2 s at pitch 1.2 lasts 1 s; a jitter of 0.08 puts the next
    // start 0.92 to 1.08 s from now.
    nextTime_ =
        elapsed_ + Spread(ScreamBaseInterval(interval_, clip ? clip->Length() : 0, Pitch()), intervalJitter_, 0.05f);
    SeManager::Instance().Play(clip, volume_, Pitch());
  }
  if (remaining_ <= 0) Stop();
}

void ConvulsionScreamLoop::Stop() {
  element_ = nullptr;
  resolver_ = nullptr;
  remaining_ = elapsed_ = nextTime_ = 0;
}

}  // namespace Doduva::Bola
