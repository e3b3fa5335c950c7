/*
 * Plays clips through a fixed number of voices and keeps their time itself. AudioSource::Play asks
 * the one SoundSystem for a voice, which starts a channel of the SoundDevice. At the start of a
 * frame the voices move on by the time passed, with the tones set in the last frame, and those at
 * their end are freed; late in the frame new tones are worked out from sources and listener and
 * sent to the device. The recorder is given the same positions and tones. Source and voice refer
 * to each other, by index and by pointer, and Begin and Free change both sides together.
 */
#include "engine/sound/Sound.h"

#include "engine/core/Log.h"
#include "engine/core/PerRun.h"
#include "engine/core/Time.h"
#include "engine/core/World.h"
#include "engine/sound/SoundDevice.h"
#include "engine/sound/SoundRecorder.h"

namespace Engine {
namespace {

PerRun<std::vector<AudioListener*>> listeners;

Tone ToneOf(const AudioSource& source) {
  // The pitch stays above 0, so a voice always moves forward and a clip without a loop comes to
  // its end.
  Tone tone{source.mute ? 0.0f : Clamp01(source.volume), std::max(0.01f, source.pitch), source.lowPass, source.loop};
  const AudioListener* ear = source.spatial > 0 ? AudioListener::Main() : nullptr;
  if (!ear) return tone;
  const SceneObject& head = ear->Owner();
  const Vec3 way = head.DirectionToLocal(source.Owner().Position() - head.Position());
  // At least 0.001, or equal distances would divide by zero.
  const float distance = Length(way), fading = std::max(source.silentDistance - source.fullDistance, 1e-3f);
  // With full sound up to 2, silence from 10 and a distance of 6, (6 - 2) / 8 leaves half the
  // gain. If spatial is 0.5, only half of that loss counts and 0.75 is left.
  tone.gain *= Lerp(1, 1 - Clamp01((distance - source.fullDistance) / fading), source.spatial);
  tone.direction = DirectionOr(Lerp(Forward, DirectionOr(way, Forward), source.spatial), Forward);
  return tone;
}

}  // namespace

// Keeps the voices' time. The device only follows: without one, or in a run faster than the clock on the wall,
// everything ends when it should.
class SoundSystem final : public System {
 public:
  // A voice can run without a channel, when the device gave none or while it is held; so the
  // channel is tested before most uses.
  struct Voice {
    AudioSource* source = nullptr;  // null: free
    std::shared_ptr<AudioClip> clip;
    Tone tone;
    int channel = -1;     // of the device
    bool isHeld = false;  // it is paused, or set aside
    SoundRecorder::Trace trace;
  };

  SoundSystem() : System(0) {}
  void OnReset() override {
    StopRecording();
    SetVolume(1);
    SetPaused(false);
    isTold_ = false;
  }

  // What stood in the sources at the end of the last frame has been heard until now.
  void OnBeginFrame() override {
    const double seconds = Time::RealDelta();
    if (records_) recorder_.BeginFrame(seconds);
    for (Voice& voice : voices_) {
      // Voices that are paused or held keep their place.
      if (!voice.source || paused_ || voice.isHeld) continue;
      // Recorded before MoveOn, which changes the position and may free the voice.
      if (records_) recorder_.Add(voice.trace, voice.clip, voice.source->position_, voice.tone);
      MoveOn(voice, seconds);
    }
    if (records_) recorder_.EndFrame(volume_);
    lastSeconds_ = seconds;
  }

  void OnAfterLate(float /*seconds*/) override {
    for (Voice& voice : voices_) {
      if (!voice.source) continue;
      // The tone comes before Hold, which may start a channel with it; Hold may also take the
      // channel away, so that is tested after it.
      voice.tone = ToneOf(*voice.source);
      Hold(voice, voice.source->paused || voice.source->IsAside());
      if (voice.channel >= 0) SoundDevice::Get().Set(voice.channel, voice.tone);
    }
    SoundDevice::Get().EndFaded(Time::RealDelta());
    // Taken over only here, so a recording opened during this frame begins with a whole one.
    records_ = recorder_.IsOpen();
  }

  // The caller has checked that the clip has samples and that the source isn't playing. False
  // means that no voice was free.
  bool Begin(AudioSource& source) {
    const auto free = std::find_if(voices_.begin(), voices_.end(), [](const Voice& voice) { return !voice.source; });
    if (free == voices_.end()) {
      // Warned of once until the next reset, not at each sound that finds no voice.
      if (!std::exchange(isTold_, true))
        Log::Warning(fmt::format("{} isn't heard: all voices are taken", source.clip->name), &source);
      return false;
    }
    *free = {&source, source.clip, ToneOf(source)};
    // Starting at 0 agrees with the source, whose position Free has set back.
    free->channel = SoundDevice::Get().Start(*free->clip, 0, free->tone);
    source.voice_ = static_cast<int>(free - voices_.begin());
    source.playing_ = true;
    return true;
  }

  // Only for a source that plays, as its index must be valid. Free comes last because it clears
  // the trace and the channel.
  void End(AudioSource& source) {
    Voice& voice = VoiceOf(source);
    recorder_.Cut(voice.trace);
    if (voice.channel >= 0) SoundDevice::Get().Stop(voice.channel);
    Free(voice);
  }

  void Seek(AudioSource& source) {
    Voice& voice = VoiceOf(source);
    // The position jumps, so the recorded piece ends here and a fresh trace goes on from the new
    // place.
    recorder_.Cut(voice.trace);
    voice.trace = {};
    if (voice.channel >= 0) SoundDevice::Get().Seek(voice.channel, static_cast<int>(source.position_));
  }

  void SetVolume(float volume) {
    volume_ = std::max(volume, 0.0f);
    SoundDevice::Get().SetVolume(volume_);
  }

  float Volume() const { return volume_; }

  void SetPaused(bool paused) {
    // Only the change to paused cuts the traces; after it each voice begins a new one.
    if (paused && !paused_)
      for (Voice& voice : voices_) recorder_.Cut(std::exchange(voice.trace, {}));
    paused_ = paused;
    SoundDevice::Get().SetPaused(paused);
  }

  void Restart() {
    SoundDevice& device = SoundDevice::Get();
    // Closing makes the old channels worthless. The positions are kept by the sources, so each
    // sound goes on where it was; held ones get a channel when they are released.
    device.Close();
    for (Voice& voice : voices_)
      if (voice.source && !voice.isHeld)
        voice.channel = device.Start(*voice.clip, static_cast<int>(voice.source->position_), voice.tone);
  }

  bool Record(const std::string& file) {
    StopRecording();
    // After StopRecording, which still uses the old traces; they mean nothing to the new file.
    for (Voice& voice : voices_) voice.trace = {};
    return recorder_.Open(file);
  }

  // The last frame is seen as long as the one before, and heard too.
  bool StopRecording() {
    // The frame under way would be recorded only at the start of the next one, which comes too
    // late for this file. Its length isn't known yet, so the last one's is used.
    if (records_) {
      recorder_.BeginFrame(lastSeconds_);
      for (Voice& voice : voices_)
        if (voice.source && !paused_) recorder_.Add(voice.trace, voice.clip, voice.source->position_, voice.tone);
      recorder_.EndFrame(volume_);
    }
    records_ = false;
    return recorder_.Close();
  }

  const AudioClip& ClipOf(const AudioSource& source) { return *VoiceOf(source).clip; }
  int Playing() const {
    return static_cast<int>(
        std::count_if(voices_.begin(), voices_.end(), [](const Voice& voice) { return voice.source; }));
  }

 private:
  Voice& VoiceOf(const AudioSource& source) { return voices_[static_cast<std::size_t>(source.voice_)]; }

  void Hold(Voice& voice, bool isHeld) {
    // The exchange stores the new state and gives the old, so the rest runs only on a change.
    if (isHeld == std::exchange(voice.isHeld, isHeld)) return;
    recorder_.Cut(std::exchange(voice.trace, {}));
    if (!isHeld)
      voice.channel = SoundDevice::Get().Start(*voice.clip, static_cast<int>(voice.source->position_), voice.tone);
    else if (voice.channel >= 0)
      SoundDevice::Get().Stop(std::exchange(voice.channel, -1));
  }

  void MoveOn(Voice& voice, double seconds) {
    const auto count = static_cast<double>(voice.clip->samples.size());
    double& position = voice.source->position_;
    // Counted in samples of the clip: 1/60 s at a rate of 44100 and a pitch of 2 is 1470.
    position += seconds * voice.clip->rate * voice.tone.pitch;
    if (position < count) return;
    if (voice.tone.loop) {
      // Keeps what goes past the end, so loops don't drift: with 1000 samples, 1030 becomes 30.
      // Several rounds in one long frame work too.
      position = std::fmod(position, count);
      return;
    }
    SoundDevice::Get().Leave(voice.channel);  // whose own clock may lie a little behind
    Free(voice);
  }

  // The source is set back first, since clearing the voice loses the pointer to it.
  void Free(Voice& voice) {
    voice.source->playing_ = false;
    voice.source->voice_ = -1;
    voice.source->position_ = 0;
    voice = {};
  }

  std::array<Voice, Sound::Voices> voices_;
  SoundRecorder recorder_;
  bool records_ = false;  // from the end of the frame in which it was asked for
  double lastSeconds_ = 0;
  float volume_ = 1;
  bool paused_ = false;
  bool isTold_ = false;  // that there was no voice left
};

static SoundSystem sound;

// ---- Sources and ears ------------------------------------------------------------------------

bool AudioSource::Play() {
  // Stopped first, so the source's own voice is free for the new start. If Play then returns
  // false, the old sound has ended all the same.
  Stop();
  return clip && !clip->samples.empty() && IsActiveAndEnabled() && sound.Begin(*this);
}

void AudioSource::Stop() {
  if (playing_) sound.End(*this);
}

// The rate is that of the clip in the voice, as the source's own clip may have been changed while
// it plays.
float AudioSource::Position() const { return playing_ ? static_cast<float>(position_ / sound.ClipOf(*this).rate) : 0; }
int AudioSource::PositionInSamples() const { return static_cast<int>(position_); }
void AudioSource::SetPosition(float seconds) {
  if (playing_) SetPositionInSamples(static_cast<int>(seconds * static_cast<float>(sound.ClipOf(*this).rate)));
}

void AudioSource::SetPositionInSamples(int sample) {
  if (!playing_) return;
  // The last sample is the furthest place: with 1000 samples, 5000 becomes 999 and -5 becomes 0.
  position_ = Clamp(sample, 0, static_cast<int>(sound.ClipOf(*this).samples.size()) - 1);
  sound.Seek(*this);
}

void AudioSource::OnEnable() {
  if (playOnEnable) Play();
}
// The voice holds a bare pointer to the source, so it must be given up here.
void AudioSource::OnDisable() { Stop(); }

COMPONENT(AudioSource);

// The listener enabled last is the one that hears; when it goes, the one before it takes over.
AudioListener* AudioListener::Main() { return listeners->empty() ? nullptr : listeners->back(); }
void AudioListener::OnEnable() { listeners->push_back(this); }
void AudioListener::OnDisable() { std::erase(*listeners, this); }

COMPONENT(AudioListener);

// ---- The whole -------------------------------------------------------------------------------

bool Sound::HasDevice() { return SoundDevice::Get().Open(); }
void Sound::SetVolume(float volume) { sound.SetVolume(volume); }
float Sound::Volume() { return sound.Volume(); }
void Sound::SetPaused(bool paused) { sound.SetPaused(paused); }
void Sound::Restart() { sound.Restart(); }
bool Sound::Record(const std::string& file) { return sound.Record(file); }
bool Sound::StopRecording() { return sound.StopRecording(); }
int Sound::VoicesPlaying() { return sound.Playing(); }

}  // namespace Engine
