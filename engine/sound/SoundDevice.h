// The speakers: what plays on them, and how. Only the sound's own sources use it.
#pragma once

#include <vector>

#include "engine/sound/Sound.h"
#include "engine/sound/Tone.h"

struct ALCdevice_struct;
struct ALCcontext_struct;

namespace Engine {

class SoundDevice {
 public:
  static SoundDevice& Get();
  ~SoundDevice() { Close(); }

  bool Open();  // at first use; false without a device
  void Close();

  int Start(const AudioClip& clip, int sample, const Tone& tone);  // a channel, or −1 when there is none
  void Set(int channel, const Tone& tone);
  void Seek(int channel, int sample);
  void Stop(int channel);        // fades within some milliseconds, or it would click
  void EndFaded(float seconds);  // that have passed since the last frame
  void Leave(int channel);       // plays to its end by itself; free then
  void SetVolume(float volume);
  void SetPaused(bool paused);

 private:
  friend struct AudioClip::OnDevice;
  struct Channel {
    unsigned source = 0, filter = 0, buffer = 0;
    bool taken = false;
    float secondsToEnd = 0;  // of one that fades
  };
  unsigned BufferOf(const AudioClip& clip);
  int FreeChannel();
  void Forget(unsigned buffer);

  ALCdevice_struct* device_ = nullptr;
  ALCcontext_struct* context_ = nullptr;
  bool tried_ = false;
  float volume_ = 1;
  bool paused_ = false;
  std::vector<Channel> channels_;
};

// A clip's samples, as the device keeps them until it is closed.
struct AudioClip::OnDevice {
  unsigned buffer = 0;
  int opening = 0;  // of the device
  ~OnDevice();
};

}  // namespace Engine
