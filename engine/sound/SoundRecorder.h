// Mixes what is heard into a file, frame by frame, as slowly or as fast as frames come.
#pragma once

#include <cstdint>
#include <cstdio>
#include <span>
#include <vector>

#include "engine/sound/Sound.h"
#include "engine/sound/Tone.h"

namespace Engine {

class SoundRecorder {
 public:
  static constexpr int Rate = 44100;

  // What the mix remembers of a voice from one frame to the next.
  struct Trace {
    std::shared_ptr<const AudioClip> clip;
    double position = 0;  // samples, at the end of its last frame
    Tone tone;
    float left = 0, right = 0;  // gains at the end of the last frame
    float dampened = 0;         // the low-pass filter's last value
  };

  ~SoundRecorder() { Close(); }
  bool Open(const std::string& file);
  bool Close();
  bool IsOpen() const { return file_ != nullptr; }

  void BeginFrame(double seconds);
  // The voice as it sounds in this frame. One that is new begins with its full gain only at a clip's start.
  void Add(Trace& trace, const std::shared_ptr<AudioClip>& clip, double position, const Tone& tone);
  // It is cut off here, between two frames: its end is rounded off.
  void Cut(const Trace& trace);
  void EndFrame(float volume);

 private:
  void Mix(Trace& trace, float left, float right, std::size_t frames);

  std::FILE* file_ = nullptr;
  double seconds_ = 0;        // recorded so far
  std::int64_t written_ = 0;  // samples for each ear
  double frameSeconds_ = 0;
  double late_ = 0;         // s from the frame's begin to its first sample
  std::vector<float> mix_;  // left and right in turn
  std::vector<std::int16_t> bytes_;
  std::vector<Trace> cut_;
  float volume_ = 1;
};

}  // namespace Engine
