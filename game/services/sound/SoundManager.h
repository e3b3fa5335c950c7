// The maker's own sound: named clips on a few channels, music that fades from one track into the next. All levels are
// in decibels, 0 is full. The service hub drives it and silences it around adverts; the game's sounds go through
// SeManager.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Component.h"
#include "game/services/Names.h"
#include "game/services/sound/ISoundManager.h"

namespace Pelko {

class SoundManager : public Component, public ISoundManager {
 public:
  class Channel;      // SoundManagerChannel.h
  class ClipManager;  // SoundManagerClips.h

  int seChannelCount = 4;     // effects at once
  float masterVolume = 0;     // added to all levels
  float bgmVolume = 0;        // added to music
  float seVolume = 0;         // added to effects
  std::string assetRootPath;  // folder of the clips
  float silenceDb = -80;      // from here down nothing is heard: fades begin and end there
  int clipCacheSize = 32;     // clips kept for later
  FIELDS(seChannelCount, masterVolume, bgmVolume, seVolume, assetRootPath, silenceDb, clipCacheSize)

  static SoundManager* Instance();  // the last one started; null without one

  void ManualStart() override;  // before anything else
  void ManualUpdate(float deltaTime) override;

  // ---- Effects: the channel that plays it; none when it can't be heard. Delays and fades are s.
  using ChannelIndex = std::optional<int>;
  // With stopSame it takes the place of its last copy. When all channels are taken, the one that ends first gives way.
  ChannelIndex PlaySe(const std::string& name, float volume = 0, bool loop = false, bool stopSame = true,
                      float pitch = 1, float delay = 0);
  // Never cuts off another sound; of itself only a copy that is less loud.
  ChannelIndex PlaySeIfLouder(const std::string& name, float volume = 0, float pitch = 1);
  void SetSePitch(int channelIndex, float pitch);
  void SetSeVolume(int channelIndex, float volume);
  void StopSe(int channelIndex, float fadeDuration = 0);
  void StopSe(std::string_view name, float fadeDuration = 0);
  void StopAllLoopSe();
  void StopAllSe() override;

  // ---- Music
  struct Track {
    std::string name;
    float volume = 0;
    bool loop = true;
    float fadeInDuration = 0;
    bool ignoreSame = true;  // it goes on when it plays already
  };
  // It begins overlapDuration before the present track has faded out; a negative overlap is a pause between them.
  void PlayBgm(const Track& track, float fadeOutDuration = 0.5f, float overlapDuration = 0);
  void ReserveBgm(const Track& track);  // begins when the present one ends
  void StopBgm(float fadeDuration = 0.5f);
  void StopAll(bool immediately = false);
  bool BgmPlaying() const;
  bool BgmLooping() const;
  std::string BgmName() const;  // of the present track, or the reserved one; empty without one

  // ---- Levels
  void FadeMasterVolume(float targetVolume, float duration) override;
  float MasterVolume() const override { return masterVolume; }
  void SetMasterVolume(float volume);  // ends a fade
  float SilenceThresholdDb() const override { return silenceDb; }
  static float ToDecibel(float gain);
  static float FromDecibel(float decibel);

  // ---- Clips
  void Preload(const std::string& name);
  void UnloadUnused();

  SoundManager();
  ~SoundManager() override;
  void OnDestroy() override;

 private:
  std::unique_ptr<Channel> CreateChannel(const std::string& name);
  Channel* SeChannel(int index) const;  // null outside the channels
  ChannelIndex ChooseSeChannel(std::string_view name, bool stopSame);
  void ChangeBgm(const Track& track, float fadeOutDuration, float overlapDuration);
  bool PlaysAlready(const Track& track);
  Channel& CurrentBgm() const { return *bgmChannels_[1 - nextBgmChannelIndex_]; }
  Channel& NextBgm() const { return *bgmChannels_[nextBgmChannelIndex_]; }
  void ForgetReservedBgm();
  void TickMasterFade(float deltaTime);

  std::vector<std::unique_ptr<Channel>> seChannels_;
  std::array<std::unique_ptr<Channel>, 2> bgmChannels_;
  int nextBgmChannelIndex_ = 0;  // takes the next track; the other one plays the present one
  bool bgmReserved_ = false;     // the present channel's track waits until the other one's ends
  std::unique_ptr<ClipManager> clipManager_;

  struct MasterFade {
    float start = 0, target = 0;    // dB
    float timer = 0, duration = 0;  // s; 0: no fade
  } masterFade_;
};

}  // namespace Pelko
