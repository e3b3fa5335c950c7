/*
 * Plays named clips on a set of effect channels and hands music back and forth between two more. A
 * play call gets its clip from the clip manager, picks a channel and gives it a request;
 * ManualUpdate then moves delays, fades and the master level on. For music nextBgmChannelIndex_
 * flips with each new track, so that the old one can fade out behind it. ManualStart has to come
 * first, as it makes the channels and the clip manager.
 */
#include "game/services/sound/SoundManager.h"

#include "engine/core/PerRun.h"
#include "engine/sound/Sound.h"
#include "game/services/sound/SoundManagerChannel.h"
#include "game/services/sound/SoundManagerClips.h"

namespace Pelko {

COMPONENT(SoundManager);

namespace {
PerRun<Ref<SoundManager>> instance;
}  // namespace

SoundManager::SoundManager() = default;
SoundManager::~SoundManager() = default;

SoundManager* SoundManager::Instance() { return instance->get(); }

// Channel count, clip folder and cache size are read here once; later changes don't reach the
// channels or the cache. The instance is set last, so whoever finds it finds them ready.
void SoundManager::ManualStart() {
  for (std::size_t i = 0; i < bgmChannels_.size(); ++i)
    bgmChannels_[i] = CreateChannel("BgmChannel" + std::to_string(i));
  for (int i = 0; i < seChannelCount; ++i) seChannels_.push_back(CreateChannel("SeChannel" + std::to_string(i)));
  clipManager_ = std::make_unique<ClipManager>(assetRootPath, clipCacheSize);
  *instance = this;
}

std::unique_ptr<SoundManager::Channel> SoundManager::CreateChannel(const std::string& name) {
  return std::make_unique<Channel>((new SceneObject(name, &Owner()))->Add<AudioSource>());
}

void SoundManager::ManualUpdate(float deltaTime) {
  clipManager_->Trim();
  TickMasterFade(deltaTime);
  for (const auto& channel : seChannels_) channel->ManualUpdate(deltaTime, masterVolume + seVolume, silenceDb);
  for (const auto& channel : bgmChannels_) channel->ManualUpdate(deltaTime, masterVolume + bgmVolume, silenceDb);
  // Since ReserveBgm has flipped the index, the next channel is the one still playing the old
  // track. Once it is free the reserved one is released, and it starts in the following update.
  if (!bgmReserved_ || NextBgm().Busy()) return;
  CurrentBgm().EndPause();
  bgmReserved_ = false;
}

void SoundManager::OnDestroy() {
  for (const auto& channel : seChannels_) channel->Dispose();
  for (const auto& channel : bgmChannels_)
    if (channel) channel->Dispose();
}

// ---- Effects -----------------------------------------------------------------------------------

SoundManager::ChannelIndex SoundManager::PlaySe(const std::string& name, float volume, bool loop, bool stopSame,
                                                float pitch, float delay) {
  const auto clip = clipManager_->Load(name);
  const ChannelIndex index = clip ? ChooseSeChannel(name, stopSame) : std::nullopt;
  if (index) SeChannel(*index)->RequestPlay({clip, volume, loop, pitch, delay}, masterVolume + seVolume, silenceDb);
  return index;
}

// With stopSame a busy copy wins even over a free channel, so a free one is only remembered until
// all are checked. Otherwise the earliest end counts: with ends at 5, 3 and Infinity, channel 1
// gives way. Loops end at Infinity, so they never do.
SoundManager::ChannelIndex SoundManager::ChooseSeChannel(std::string_view name, bool stopSame) {
  ChannelIndex free, first;
  float firstEnd = Infinity;
  for (int i = 0; i < static_cast<int>(seChannels_.size()); ++i) {
    const Channel& channel = *SeChannel(i);
    if (!channel.Busy()) {
      if (!free) free = i;
    } else if (stopSame && channel.ClipName() == name) {
      return i;
    } else if (channel.EstimatedEndTime() < firstEnd) {
      firstEnd = channel.EstimatedEndTime();
      first = i;
    }
  }
  return free ? free : first;
}

// Takes a free channel, or else the place of the quietest copy of this clip. Levels are compared
// with the modifiers in: at masterVolume -10 and seVolume 0, a volume of -3 gives -13 and replaces
// a copy at -20.
SoundManager::ChannelIndex SoundManager::PlaySeIfLouder(const std::string& name, float volume, float pitch) {
  Channel* quietest = nullptr;
  for (const auto& channel : seChannels_) {
    if (!channel->Busy()) return PlaySe(name, volume, false, false, pitch);
    if (channel->ClipName() == name && (!quietest || channel->Volume() < quietest->Volume())) quietest = channel.get();
  }
  if (!quietest || masterVolume + seVolume + volume <= quietest->Volume()) return std::nullopt;
  // Frees the channel first, so that PlaySe finds it and cuts off nothing else.
  quietest->StopImmediately();
  return PlaySe(name, volume, false, false, pitch);
}

SoundManager::Channel* SoundManager::SeChannel(int index) const {
  return index >= 0 && index < static_cast<int>(seChannels_.size()) ? seChannels_[static_cast<std::size_t>(index)].get()
                                                                    : nullptr;
}

void SoundManager::SetSePitch(int channelIndex, float pitch) {
  if (Channel* channel = SeChannel(channelIndex)) channel->SetPitch(pitch);
}
void SoundManager::SetSeVolume(int channelIndex, float volume) {
  if (Channel* channel = SeChannel(channelIndex)) channel->SetVolume(volume);
}
void SoundManager::StopSe(int channelIndex, float fadeDuration) {
  if (Channel* channel = SeChannel(channelIndex)) channel->Stop(fadeDuration, silenceDb);
}
void SoundManager::StopSe(std::string_view name, float fadeDuration) {
  for (const auto& channel : seChannels_)
    if (channel->Busy() && channel->ClipName() == name) channel->Stop(fadeDuration, silenceDb);
}
void SoundManager::StopAllLoopSe() {
  for (const auto& channel : seChannels_)
    if (channel->Looping()) channel->StopImmediately();
}
void SoundManager::StopAllSe() {
  for (const auto& channel : seChannels_) channel->StopImmediately();
}

// ---- Music -------------------------------------------------------------------------------------

void SoundManager::PlayBgm(const Track& track, float fadeOutDuration, float overlapDuration) {
  if (!PlaysAlready(track)) ChangeBgm(track, fadeOutDuration, overlapDuration);
}

void SoundManager::StopBgm(float fadeDuration) {
  ForgetReservedBgm();
  ChangeBgm({}, fadeDuration, 0);
}

// The reserved track becomes the current one at once, but paused, while the old one plays on in
// the next channel. If its clip is missing the old track just goes on, without any reservation.
void SoundManager::ReserveBgm(const Track& track) {
  const auto clip = PlaysAlready(track) ? nullptr : clipManager_->Load(track.name);
  if (!clip) return;
  NextBgm().RequestPlay({clip, track.volume, track.loop, 1, 0, track.fadeInDuration, true}, masterVolume + bgmVolume,
                        silenceDb);
  nextBgmChannelIndex_ = 1 - nextBgmChannelIndex_;
  bgmReserved_ = true;
}

// Drops another track's reservation, so that the present one is what is heard.
bool SoundManager::PlaysAlready(const Track& track) {
  // Before the drop BgmName is that of the reserved track, after it that of the one below, so both
  // are compared.
  if (track.ignoreSame && track.name == BgmName()) return true;
  ForgetReservedBgm();
  return track.ignoreSame && track.name == BgmName();
}

void SoundManager::ForgetReservedBgm() {
  if (!bgmReserved_) return;
  CurrentBgm().StopImmediately();
  // Flips back, so that the track being heard is the current one again.
  nextBgmChannelIndex_ = 1 - nextBgmChannelIndex_;
  bgmReserved_ = false;
}

// The new track waits for fadeOutDuration - overlapDuration: 0.5 and 0.2 make 0.3 s, 0.5 and -1
// make 1.5 s. With nothing to fade out only the pause is left, here 0 and 1 s.
void SoundManager::ChangeBgm(const Track& track, float fadeOutDuration, float overlapDuration) {
  if (CurrentBgm().Busy()) {
    CurrentBgm().Stop(fadeOutDuration, silenceDb);
  } else {
    fadeOutDuration = 0;
    overlapDuration = std::min(overlapDuration, 0.0f);
  }
  const auto clip = track.name.empty() ? nullptr : clipManager_->Load(track.name);
  if (clip)
    NextBgm().RequestPlay({clip, track.volume, track.loop, 1, fadeOutDuration - overlapDuration, track.fadeInDuration},
                          masterVolume + bgmVolume, silenceDb);
  // Also without a clip: the stopped track then fades out on the next channel.
  nextBgmChannelIndex_ = 1 - nextBgmChannelIndex_;
}

void SoundManager::StopAll(bool immediately) {
  StopBgm(immediately ? 0 : 0.5f);
  StopAllSe();
}

bool SoundManager::BgmPlaying() const { return CurrentBgm().Playing() || NextBgm().Playing(); }
// Playing is asked first, since the source keeps its loop flag after a stop.
bool SoundManager::BgmLooping() const { return CurrentBgm().Playing() && CurrentBgm().Looping(); }
std::string SoundManager::BgmName() const { return std::string(CurrentBgm().ClipName()); }

// ---- Levels ------------------------------------------------------------------------------------

void SoundManager::FadeMasterVolume(float targetVolume, float duration) {
  if (duration <= 0) return SetMasterVolume(targetVolume);
  masterFade_ = {masterVolume, targetVolume, 0, duration};
}

void SoundManager::SetMasterVolume(float volume) {
  masterVolume = volume;
  masterFade_ = {};
}

// Moves evenly in dB: from 0 to -80 in 2 s it stands at -20 after 0.5 s. The end sets the exact
// target.
void SoundManager::TickMasterFade(float deltaTime) {
  if (masterFade_.duration <= 0) return;
  masterFade_.timer += deltaTime;
  masterVolume = Lerp(masterFade_.start, masterFade_.target, masterFade_.timer / masterFade_.duration);
  if (masterFade_.timer >= masterFade_.duration) SetMasterVolume(masterFade_.target);
}

// 0.5 gives about -6. Zero and below have no logarithm and give the lowest float, which
// FromDecibel turns into 0.
float SoundManager::ToDecibel(float gain) {
  return gain > 0 ? 20 * std::log10(gain) : std::numeric_limits<float>::lowest();
}
float SoundManager::FromDecibel(float decibel) { return std::pow(10.0f, decibel / 20); }

// ---- Clips -------------------------------------------------------------------------------------

void SoundManager::Preload(const std::string& name) { clipManager_->Load(name); }
void SoundManager::UnloadUnused() { clipManager_->UnloadUnused(); }

}  // namespace Pelko
