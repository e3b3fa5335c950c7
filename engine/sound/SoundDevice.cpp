/*
 * Plays clips through OpenAL on a fixed pool of sources. The first Start opens the device; each
 * one takes a free channel, gives it the clip's buffer and tone, and returns the index that Set,
 * Seek, Stop and Leave expect. Stop only mutes a channel and frees it, and EndFaded, told the time
 * that has passed, halts its source a little later. The number in opening ties the clips' uploaded
 * buffers to the device that is open now.
 */
#include "engine/sound/SoundDevice.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <AL/efx.h>

#include "engine/core/Log.h"

namespace Engine {
namespace {

constexpr int Channels = Sound::Voices + 16;  // some more, for ends that still sound
constexpr float FilterHz = 5000;              // where the device's low-pass takes hold
constexpr float FadeSeconds = 0.1f;           // longer than the pieces that the device mixes

// Counts openings; 0 while closed. A plain number, so that clips may ask it after the device's own end.
int opening = 0;
int openings = 0;

// Null where the device has no EFX extension; a channel's filter then stays 0 and Set leaves out
// the low-pass.
struct Filters {
  LPALGENFILTERS make = nullptr;
  LPALDELETEFILTERS remove = nullptr;
  LPALFILTERI setKind = nullptr;
  LPALFILTERF setValue = nullptr;
} filters;

template <class Function>
void Find(Function& function, const char* name) {
  function = reinterpret_cast<Function>(alGetProcAddress(name));
}

}  // namespace

SoundDevice& SoundDevice::Get() {
  static SoundDevice device;
  return device;
}

bool SoundDevice::Open() {
  // A failure is remembered too, so a game without a device doesn't look for one at each sound.
  // Close makes the next call try again.
  if (tried_) return context_ != nullptr;
  tried_ = true;
  device_ = alcOpenDevice(nullptr);
  if (!device_) {
    Log::Info("No sound device: the game runs on in silence");
    return false;
  }
  const ALCint wishes[] = {ALC_MONO_SOURCES, Channels, ALC_HRTF_SOFT, ALC_FALSE, 0};
  context_ = alcCreateContext(device_, wishes);
  if (!context_ || !alcMakeContextCurrent(context_)) {
    Close();
    tried_ = true;
    return false;
  }
  opening = ++openings;
  if (alcIsExtensionPresent(device_, "ALC_EXT_EFX")) {
    Find(filters.make, "alGenFilters");
    Find(filters.remove, "alDeleteFilters");
    Find(filters.setKind, "alFilteri");
    Find(filters.setValue, "alFilterf");
  }
  alDistanceModel(AL_NONE);  // the game's own distances are in the gains
  for (int i = 0; i < Channels; ++i) {
    Channel channel;
    alGenSources(1, &channel.source);
    if (alGetError() != AL_NO_ERROR) break;
    alSourcei(channel.source, AL_SOURCE_RELATIVE, AL_TRUE);
    if (filters.make) {
      filters.make(1, &channel.filter);
      filters.setKind(channel.filter, AL_FILTER_TYPE, AL_FILTER_LOWPASS);
    }
    channels_.push_back(channel);
  }
  SetVolume(volume_);
  SetPaused(paused_);
  return true;
}

void SoundDevice::Close() {
  opening = 0;
  for (const Channel& channel : channels_) {
    alSourceStop(channel.source);
    alDeleteSources(1, &channel.source);
    if (channel.filter) filters.remove(1, &channel.filter);
  }
  channels_.clear();
  if (context_) {
    alcMakeContextCurrent(nullptr);
    alcDestroyContext(context_);
  }
  if (device_) alcCloseDevice(device_);  // takes the clips' buffers with it
  context_ = nullptr;
  device_ = nullptr;
  tried_ = false;
}

// The upload is kept with the clip, so samples changed afterwards aren't heard until the device is
// opened anew. One that failed is kept as well: its warning comes once in an opening.
unsigned SoundDevice::BufferOf(const AudioClip& clip) {
  if (clip.device && clip.device->opening == opening) return clip.device->buffer;
  clip.device = std::make_unique<AudioClip::OnDevice>();
  clip.device->opening = opening;
  // Clears an older error, so that the check below speaks of these two calls.
  alGetError();
  alGenBuffers(1, &clip.device->buffer);
  alBufferData(clip.device->buffer, AL_FORMAT_MONO16, clip.samples.data(),
               static_cast<ALsizei>(clip.samples.size() * 2), clip.rate);
  if (alGetError() != AL_NO_ERROR) Log::Warning(fmt::format("Sound \"{}\" can't be played here", clip.name));
  return clip.device->buffer;
}

// Prefers a silent channel, as one that still sounds loses its end when it is reused. With 0
// taken, 1 sounding and 2 silent it gives 2; with 2 taken as well it gives 1.
int SoundDevice::FreeChannel() {
  int ending = -1;  // one whose end still sounds, when there is no silent one
  for (std::size_t i = 0; i < channels_.size(); ++i) {
    if (channels_[i].taken) continue;
    ALint state = 0;
    alGetSourcei(channels_[i].source, AL_SOURCE_STATE, &state);
    ending = static_cast<int>(i);
    if (state != AL_PLAYING) break;
  }
  return ending;
}

int SoundDevice::Start(const AudioClip& clip, int sample, const Tone& tone) {
  if (!Open()) return -1;
  const int index = FreeChannel();
  if (index < 0) return -1;
  Channel& channel = channels_[static_cast<std::size_t>(index)];
  channel.taken = true;
  // Else EndFaded would halt the new sound when the old one's fade is over.
  channel.secondsToEnd = 0;
  channel.buffer = BufferOf(clip);
  // OpenAL refuses another buffer on a source that is playing.
  alSourceStop(channel.source);
  alSourcei(channel.source, AL_BUFFER, static_cast<ALint>(channel.buffer));
  Set(index, tone);
  alSourcei(channel.source, AL_SAMPLE_OFFSET, sample);
  alSourcePlay(channel.source);
  return index;
}

void SoundDevice::Set(int index, const Tone& tone) {
  if (index < 0) return;
  const Channel& channel = channels_[static_cast<std::size_t>(index)];
  alSourcef(channel.source, AL_GAIN, tone.gain);
  alSourcef(channel.source, AL_PITCH, tone.pitch);
  alSourcei(channel.source, AL_LOOPING, tone.loop ? AL_TRUE : AL_FALSE);
  alSource3f(channel.source, AL_POSITION, tone.direction.x, tone.direction.y,
             -tone.direction.z);  // there z points backwards
  if (!channel.filter) return;
  // The gain of a simple low-pass at 5000 Hz: a limit of 5000 gives 1 / √2 = 0.71, one of 1000
  // gives 1 / √26 = 0.20.
  const float share = FilterHz / std::max(tone.lowPass, 1.0f);
  const float high = tone.lowPass >= Tone::Open ? 1 : 1 / std::sqrt(1 + share * share);
  filters.setValue(channel.filter, AL_LOWPASS_GAINHF, high);
  // The source takes the filter's values when it is attached, so each change needs this again.
  alSourcei(channel.source, AL_DIRECT_FILTER, static_cast<ALint>(channel.filter));
}

void SoundDevice::Seek(int index, int sample) {
  if (index >= 0) alSourcei(channels_[static_cast<std::size_t>(index)].source, AL_SAMPLE_OFFSET, sample);
}

// The device glides to a new gain with the next piece that it mixes.
void SoundDevice::Stop(int index) {
  if (index < 0) return;
  Channel& channel = channels_[static_cast<std::size_t>(index)];
  alSourcef(channel.source, AL_GAIN, 0);
  channel.secondsToEnd = FadeSeconds;
  Leave(index);
}

// However long this frame was: most of it may have gone by before the sound was stopped.
void SoundDevice::EndFaded(float seconds) {
  // A frame of 0.5 s counts as 0.033 s, so a fade lasts at least three calls.
  seconds = std::min(seconds, FadeSeconds / 3);
  for (Channel& channel : channels_)
    if (channel.secondsToEnd > 0 && (channel.secondsToEnd -= seconds) <= 0) alSourceStop(channel.source);
}

// The source isn't touched. The caller must drop its index, since the next Start may take the
// channel.
void SoundDevice::Leave(int index) {
  if (index >= 0) channels_[static_cast<std::size_t>(index)].taken = false;
}

void SoundDevice::SetVolume(float volume) {
  volume_ = std::max(volume, 0.0f);
  if (context_) alListenerf(AL_GAIN, volume_);
}

void SoundDevice::SetPaused(bool paused) {
  paused_ = paused;
  if (!context_) return;
  LPALCDEVICEPAUSESOFT change = nullptr;
  change = reinterpret_cast<LPALCDEVICEPAUSESOFT>(
      alcGetProcAddress(device_, paused ? "alcDevicePauseSOFT" : "alcDeviceResumeSOFT"));
  if (change) change(device_);
}

// OpenAL won't delete a buffer that a source still holds, and channels that have played out hold
// theirs too.
void SoundDevice::Forget(unsigned buffer) {
  for (Channel& channel : channels_) {
    if (channel.buffer != buffer) continue;
    alSourceStop(channel.source);
    alSourcei(channel.source, AL_BUFFER, 0);
    channel.buffer = 0;
  }
  alDeleteBuffers(1, &buffer);
}

AudioClip::OnDevice::~OnDevice() {
  // Once the device has gone at the program's end, opening is 0, and Get isn't called any more.
  if (opening != 0 && opening == Engine::opening) SoundDevice::Get().Forget(buffer);
}

}  // namespace Engine
