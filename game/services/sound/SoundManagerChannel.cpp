/*
 * Takes one audio source through a play request. RequestPlay stores it and calls ManualUpdate,
 * whose later calls run down the delay, start the source, move the fade and notice the end. A
 * sound that ends, fades out or is cut off goes through StopImmediately, which frees the channel
 * and lets go of the clip.
 */
#include "game/services/sound/SoundManagerChannel.h"

#include "engine/core/Time.h"
#include "engine/sound/Sound.h"

namespace Pelko {

SoundManager::Channel::Channel(AudioSource& source) : source_(&source) {}

void SoundManager::Channel::RequestPlay(Request request, float modifier, float silenceDb) {
  StopImmediately();
  if (!source_) return;
  clip_ = std::move(request.clip);
  source_->clip = clip_->sound;
  source_->loop = request.loop;
  source_->pitch = request.pitch;
  requested_ = true;
  paused_ = request.startPaused;
  delay_ = request.delay;
  baseVolume_ = std::min(request.volume, 0.0f);
  const bool fadesIn = request.fadeInDuration > 0;
  // From -80 to -20 in 2 s: 30 dB/s.
  fadeSpeed_ = fadesIn ? (baseVolume_ - silenceDb) / request.fadeInDuration : 0;
  fadedVolume_ = fadesIn ? silenceDb : request.volume;
  endTime_ = request.loop ? Infinity : Time::RealNow() + clip_->sound->Length();
  // Before ManualUpdate, which can start the source at once, so that it begins at the right level.
  ApplyVolume(modifier);
  ManualUpdate(0, modifier, silenceDb);
}

void SoundManager::Channel::ManualUpdate(float deltaTime, float modifier, float silenceDb) {
  if (paused_ || !source_) return;
  if (requested_) TryPlay(deltaTime);
  if (playing_ && fadeSpeed_ != 0) Fade(deltaTime, silenceDb);
  // Fade may just have stopped it.
  if (!playing_) return;

  ApplyVolume(modifier);
  if (source_->IsPlaying()) {
    lastSample_ = source_->PositionInSamples();
  } else if (source_->loop) {
    source_->Play();
    source_->SetPositionInSamples(lastSample_);
  } else {
    StopImmediately();
  }
}

void SoundManager::Channel::TryPlay(float deltaTime) {
  // Asked before the step is taken off: a delay of 0.3 with steps of 0.2 waits twice and starts in
  // the third update.
  const bool waits = delay_ > 0;
  delay_ -= deltaTime;
  if (waits) return;
  requested_ = false;
  playing_ = true;
  lastSample_ = 0;
  source_->Play();
}

void SoundManager::Channel::Fade(float deltaTime, float silenceDb) {
  const bool rises = fadeSpeed_ > 0;
  fadedVolume_ = Clamp(fadedVolume_ + fadeSpeed_ * deltaTime, silenceDb, rises ? baseVolume_ : 0);
  if (rises && fadedVolume_ >= baseVolume_) fadeSpeed_ = 0;
  if (!rises && fadedVolume_ <= silenceDb) StopImmediately();
}

void SoundManager::Channel::ApplyVolume(float modifier) {
  if (volume_ == fadedVolume_ + modifier) return;
  volume_ = fadedVolume_ + modifier;
  source_->volume = FromDecibel(volume_);
}

void SoundManager::Channel::Stop(float fadeDuration, float silenceDb) {
  // What isn't heard, such as a delayed request, needs no fade. With baseVolume_ above silenceDb
  // the speed below is negative, as Fade needs it to reach its stop.
  const bool isHeard = playing_ && fadedVolume_ > silenceDb && baseVolume_ > silenceDb;
  if (!isHeard || fadeDuration <= 0) return StopImmediately();
  fadeSpeed_ = (silenceDb - baseVolume_) / fadeDuration;
}

void SoundManager::Channel::StopImmediately() {
  requested_ = playing_ = paused_ = false;
  clip_ = nullptr;
  if (!source_) return;
  source_->Stop();
  source_->clip = nullptr;
}

void SoundManager::Channel::SetPitch(float pitch) {
  if (source_) source_->pitch = pitch;
}

bool SoundManager::Channel::Looping() const { return source_ && source_->loop; }

void SoundManager::Channel::Dispose() {
  StopImmediately();
  if (source_) Destroy(&source_->Owner());
}

}  // namespace Pelko
