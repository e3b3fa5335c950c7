// Clips, the voices that play them, and the ear. Nothing here is slowed by the time scale.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Assets.h"
#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"

namespace Engine {

class AudioClip : public Asset {
 public:
  static constexpr const char* Extension = ".wav";  // one channel, 16 bits
  int rate = 22050;                                 // samples a second
  std::vector<std::int16_t> samples;

  AudioClip();
  AudioClip(std::string name, int rate, const std::vector<float>& samples);  // −1..1
  ~AudioClip() override;
  void Read(std::string_view bytes) override;
  float Length() const {
    return rate > 0 ? static_cast<float>(samples.size()) / static_cast<float>(rate) : 0.0f;
  }  // s at pitch 1

  struct OnDevice;
  mutable std::unique_ptr<OnDevice> device;
};

// One voice. It is silent, never an error, without a clip or a sound device; its position runs on all the same.
class AudioSource final : public Component {
 public:
  std::shared_ptr<AudioClip> clip;
  float volume = 1;  // 0..1
  float pitch = 1;   // 0.01 and more
  bool loop = false;
  bool mute = false;    // runs on
  bool paused = false;  // keeps its place
  bool playOnEnable = false;
  float spatial = 0;                            // 0: everywhere alike; 1: stands in the world
  float fullDistance = 4, silentDistance = 30;  // m
  float lowPass = 22000;                        // Hz: what lies above is dampened
  FIELDS(clip, volume, pitch, loop, mute, playOnEnable, spatial, fullDistance, silentDistance, lowPass)

  bool Play();  // from the start; false when it is inactive, has no clip, or all voices are taken
  void Stop();
  bool IsPlaying() const { return playing_; }  // turns false by itself at the end
  float Position() const;                      // s into the clip
  int PositionInSamples() const;
  void SetPosition(float seconds);
  void SetPositionInSamples(int sample);

  void OnEnable() override;
  void OnDisable() override;

 private:
  friend class SoundSystem;
  bool playing_ = false;
  double position_ = 0;  // samples
  int voice_ = -1;       // while it plays
};

// Where the scene is heard from; the camera carries it.
class AudioListener final : public Component {
 public:
  static AudioListener* Main();  // the last one enabled
  void OnEnable() override;
  void OnDisable() override;
};

namespace Sound {
inline constexpr int Voices = 64;  // at once; the sound managers may take 40
bool HasDevice();
void SetVolume(float volume);  // of everything
float Volume();
void SetPaused(bool paused);
void Restart();  // the device, with its present settings; voices go on where they stood
// What is heard from now on goes into a file besides: two channels, 16 bits, 44100 Hz. It lasts exactly as long as the
// frames say, however fast they come, and begins with the first frame that ends after the call.
bool Record(const std::string& file);  // false when it can't be written
bool StopRecording();                  // false when some of it is missing
int VoicesPlaying();
}  // namespace Sound

}  // namespace Engine
