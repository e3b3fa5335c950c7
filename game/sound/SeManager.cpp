/*
 * Gives each sound a voice from a pool that grows from 8 to 32 before one-shots are cut off.
 * One-shots are forgotten once begun, while a loop is known by a handle, under which loopVoices_
 * holds its voice and fades_ its fade, if it has one. Every handle in fades_ is also in
 * loopVoices_; LoopVoiceCount subtracts the sizes and needs this. OnFrame moves the fades on, and
 * a finished one ends through StopLoop.
 */
#include "game/sound/SeManager.h"

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "engine/sound/Sound.h"
#include "game/Singleton.h"

namespace Doduva {

COMPONENT(SeManager);

namespace {
Singleton<SeManager> instance;
const AfterFirstScene install(&SeManager::EnsureInstanceOnStartup);

// Clearing loop gives the voice back to the pool, since PickVoice passes over looping voices even
// when they are silent.
void End(AudioSource* voice) {
  if (!voice) return;
  voice->Stop();
  voice->loop = false;
  voice->clip = nullptr;
}
}  // namespace

SeManager& SeManager::Instance() { return instance.Get(); }
void SeManager::EnsureInstanceOnStartup() { Instance(); }

void SeManager::OnCreate() {
  if (instance.Take(*this)) EnsureVoices();
}

void SeManager::OnFrame() { TickFades(Time::RealDelta()); }

// ---- Voices ----------------------------------------------------------------------------------

void SeManager::EnsureVoices() {
  while (voices_.size() < InitialVoiceCount) AddVoice();
}

AudioSource& SeManager::AddVoice() {
  AudioSource& voice = Owner().Add<AudioSource>();
  voices_.push_back(&voice);
  return voice;
}

// Prefers an idle voice, then a new one, then cuts off a one-shot. nextVoice_ is kept between
// calls, so cut-offs go round the pool instead of hitting the same voice again. The last search
// looks at each entry once and gives null when all of them loop.
AudioSource* SeManager::PickVoice() {
  for (const auto& voice : voices_)
    if (voice && !voice->loop && !voice->IsPlaying()) return voice.get();
  if (voices_.size() < MaxVoiceCount) return &AddVoice();
  for (std::size_t tries = 0; tries < voices_.size(); ++tries) {
    AudioSource* voice = voices_[static_cast<std::size_t>(nextVoice_)].get();
    nextVoice_ = (nextVoice_ + 1) % static_cast<int>(voices_.size());
    if (voice && !voice->loop) return voice;
  }
  return nullptr;
}

AudioSource* SeManager::Begin(const std::shared_ptr<AudioClip>& clip, float volume, float pitch, bool loop) {
  if (!clip) return nullptr;
  EnsureVoices();
  AudioSource* voice = PickVoice();
  if (!voice) return nullptr;
  voice->loop = loop;
  // End leaves paused as it was, so a voice that last served a paused loop would otherwise stay
  // paused here.
  voice->paused = false;
  voice->pitch = pitch;
  voice->volume = Clamp01(volume);
  voice->clip = clip;
  voice->Play();
  return voice;
}

void SeManager::Play(const std::shared_ptr<AudioClip>& clip, float volume, float pitch) {
  Begin(clip, volume, pitch, false);
}

void SeManager::PlayVaried(const std::shared_ptr<AudioClip>& clip, float volume, float pitchMin, float pitchMax) {
  if (clip) Play(clip, volume, Random::Range(pitchMin, pitchMax));
}

void SeManager::PlayVaried(const std::vector<std::shared_ptr<AudioClip>>& clips, float volume, float pitchMin,
                           float pitchMax) {
  if (!clips.empty())
    PlayVaried(clips[static_cast<std::size_t>(Random::Range(0, static_cast<int>(clips.size())))], volume, pitchMin,
               pitchMax);
}

void SeManager::PlayOncePerFrame(const std::shared_ptr<AudioClip>& clip, float volume, float pitch) {
  const float now = Time::RealNow();
  // A new clip is entered with the present time; for a known one the time is replaced and the
  // former compared, so an equal RealNow means the same frame.
  const auto [last, isFirst] = lastBegun_.try_emplace(clip.get(), now);
  if (isFirst || std::exchange(last->second, now) != now) Play(clip, volume, pitch);
}

// ---- Loops -----------------------------------------------------------------------------------

int SeManager::PlayLoop(const std::shared_ptr<AudioClip>& clip, float volume, float pitch) {
  AudioSource* voice = Begin(clip, volume, pitch, true);
  if (!voice) return 0;
  // 0 stands for no loop, so a counter that wraps round goes on at 1.
  if (++lastHandle_ == 0) lastHandle_ = 1;
  const int handle = static_cast<int>(lastHandle_);
  loopVoices_[handle] = voice;
  return handle;
}

void SeManager::StopLoop(int handle) {
  const auto loop = loopVoices_.find(handle);
  if (loop == loopVoices_.end()) return;
  // Read before the erase, which makes the iterator invalid.
  AudioSource* voice = loop->second.get();
  loopVoices_.erase(loop);
  fades_.erase(handle);
  End(voice);
}

void SeManager::StopLoopFade(int handle, float fadeSeconds) {
  const auto loop = loopVoices_.find(handle);
  if (loop == loopVoices_.end()) return;
  // Written as a negation so that NaN, too, stops the loop at once.
  if (!(fadeSeconds > 0) || !loop->second) return StopLoop(handle);
  // Starts from the volume reached now, so a second call during a fade goes on without a jump.
  fades_[handle] = {loop->second->volume, 0, fadeSeconds};
}

void SeManager::StopAllLoops() {
  for (const auto& [handle, voice] : loopVoices_) End(voice.get());
  loopVoices_.clear();
  fades_.clear();
}

void SeManager::PauseLoops() {
  for (const auto& [handle, voice] : loopVoices_)
    if (voice) voice->paused = true;
}

void SeManager::ResumeLoops() {
  for (const auto& [handle, voice] : loopVoices_)
    if (voice) voice->paused = false;
}

// From 0.8, 0.25 s into a fade of 0.5 s gives 0.4. Negative elapsed time counts as 0.
float SeManager::FadeVolume(float startVolume, float elapsed, float fadeSeconds) {
  if (fadeSeconds <= 0) return 0;
  return Clamp01(startVolume) * (1 - std::min(std::max(elapsed, 0.0f) / fadeSeconds, 1.0f));
}

void SeManager::TickFades(float dt) {
  if (dt <= 0 || fades_.empty()) return;
  finishedFades_.clear();
  for (auto& [handle, fade] : fades_) {
    fade.elapsed += dt;
    if (fade.fadeSeconds <= fade.elapsed) {
      finishedFades_.push_back(handle);
    } else if (AudioSource* voice = loopVoices_[handle].get()) {
      voice->volume = FadeVolume(fade.startVolume, fade.elapsed, fade.fadeSeconds);
    }
  }
  // StopLoop erases from fades_, which must not happen while the loop above walks through it.
  for (const int handle : finishedFades_) StopLoop(handle);
}

}  // namespace Doduva
