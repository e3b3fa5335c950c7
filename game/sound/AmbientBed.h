// The quiet loop of a place, for as long as its level is played: in levels with the key AmbientBed.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class AudioSource;
}

namespace Doduva {

class AmbientBedSettings;
class Level;

class AmbientBed : public Component {
 public:
  enum class Phase : int { Idle = 0, FadingIn = 1, Holding = 2, FadingOut = 3, Stopped = 4 };

  static AmbientBed* EnsureFor(Level& level);  // null where nothing is heard

  AudioSource* Source() const { return source_.get(); }
  bool IsStopped() const { return phase_ == Phase::Stopped; }

  static float FadeInVolume(float target, float elapsed, float fadeSeconds);
  static int RandomStartSample(int samples, float random01);

  void OnStart() override { Begin(); }
  void OnEnable() override;
  void OnFrame() override;

 private:
  void Begin();
  void Enter(Phase phase);

  Ref<Level> level_;
  std::shared_ptr<AmbientBedSettings> settings_;
  float volume_ = 0, lowPassHz_ = 0;
  Ref<AudioSource> source_;
  Phase phase_ = Phase::Idle;
  float elapsed_ = 0;      // s of real time in this phase
  float fadeOutFrom_ = 0;  // volume
};

}  // namespace Doduva
