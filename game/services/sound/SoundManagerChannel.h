// One voice of the sound manager: free, waiting, playing, fading, or held back until the track before it has ended.
#pragma once

#include "game/services/sound/SoundManager.h"
#include "game/services/sound/SoundManagerClips.h"

namespace Engine {
class AudioSource;
}

namespace Pelko {

// Levels are dB, times s. A modifier is what the manager adds to the channel's own level.
class SoundManager::Channel {
 public:
  struct Request {
    ClipManager::Held clip;
    float volume = 0;
    bool loop = false;
    float pitch = 1;
    float delay = 0;
    float fadeInDuration = 0;
    bool startPaused = false;
  };

  explicit Channel(AudioSource& source);
  void RequestPlay(Request request, float modifier, float silenceDb);
  void ManualUpdate(float deltaTime, float modifier, float silenceDb);
  void Stop(float fadeDuration, float silenceDb);
  void StopImmediately();
  void EndPause() { paused_ = false; }
  void SetPitch(float pitch);
  void SetVolume(float volume) { fadedVolume_ = volume; }
  void Dispose();

  bool Busy() const { return requested_ || playing_; }
  bool Playing() const { return playing_; }
  bool Looping() const;
  std::string_view ClipName() const { return clip_ ? std::string_view(clip_->name) : std::string_view(); }
  float Volume() const { return volume_; }             // as it is heard
  float EstimatedEndTime() const { return endTime_; }  // on the real clock; never for loops

 private:
  void TryPlay(float deltaTime);
  void Fade(float deltaTime, float silenceDb);
  void ApplyVolume(float modifier);

  Ref<AudioSource> source_;
  ClipManager::Held clip_;
  bool requested_ = false;  // begins after its delay
  bool playing_ = false;
  bool paused_ = false;
  float delay_ = 0;
  float baseVolume_ = 0;   // asked for; a fade-in ends there
  float fadedVolume_ = 0;  // the channel's own, without the modifier
  float fadeSpeed_ = 0;    // dB/s; 0: no fade
  float volume_ = 0;
  float endTime_ = 0;
  int lastSample_ = 0;  // a loop that was interrupted goes on from here
};

}  // namespace Pelko
