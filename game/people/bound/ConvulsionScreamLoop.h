// Screams again and again for as long as something hurts, each person at a pitch of their own.
//
//   scream.Begin(element, BolaElementDefinition::ResolveConvulsionScream, seconds, 1, 0, 0.08f, 0.12f);
//   scream.Tick(Time::Delta());
#pragma once

#include <memory>
#include <optional>

#include "game/Names.h"

namespace Engine {
class AudioClip;
}

namespace Doduva::Bola {

class BolaElementDefinition;

class ConvulsionScreamLoop {
 public:
  using Element = std::shared_ptr<const BolaElementDefinition>;
  using ClipResolver = std::shared_ptr<AudioClip> (*)(const BolaElementDefinition* element, float roll01);

  // While it screams, this makes it longer. False without a clip. Interval, s: 0 lets one scream follow the other.
  bool Begin(Element element, ClipResolver resolver, float seconds, float volume, float interval, float intervalJitter,
             float pitchJitter);
  void Tick(float dt);
  void Stop();  // what is heard already rings out
  bool IsPlaying() const { return remaining_ > 0; }
  float Remaining() const { return remaining_; }  // s
  float Pitch() const { return pitch_.value_or(1); }

  static bool ShouldPlayScream(float elapsed, float nextScreamTime, float remaining, float minRemaining) {
    return remaining >= minRemaining && elapsed >= nextScreamTime;
  }
  static float ScreamBaseInterval(float configured, float clipLength, float pitch) {
    return configured > 0 ? configured : clipLength > 0 && pitch > 0.01f ? clipLength / pitch : 0.5f;
  }

 private:
  Element element_;  // null while silent
  ClipResolver resolver_ = nullptr;
  float volume_ = 0, interval_ = 0, intervalJitter_ = 0;
  float remaining_ = 0, elapsed_ = 0, nextTime_ = 0;  // s
  std::optional<float> pitch_;                        // drawn once
};

}  // namespace Doduva::Bola
