// Plays the whole game's short sounds and loops, alike on both ears, on a pool of voices that everybody shares.
//
//   SeManager::Instance().PlayVaried(screams, 0.8f, 0.92f, 1.12f);  // never twice the same
//   siren = SeManager::Instance().PlayLoop(sirenClip);
//   SeManager::Instance().StopLoopFade(siren, 0.5f);
#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class AudioClip;
class AudioSource;
}  // namespace Engine

namespace Doduva {

class SeManager : public Component {
 public:
  static constexpr int InitialVoiceCount = 8;
  static constexpr int MaxVoiceCount = 32;  // from here on a new sound cuts off an older one; loops are never cut off

  static SeManager& Instance();  // made when there is none
  static void EnsureInstanceOnStartup();

  // Nothing is heard without a clip, or while every voice loops.
  void Play(const std::shared_ptr<AudioClip>& clip, float volume = 1, float pitch = 1);
  // At any pitch between the two; one of them, where there are several. Draws nothing from the random stream without a
  // clip.
  void PlayVaried(const std::shared_ptr<AudioClip>& clip, float volume, float pitchMin, float pitchMax);
  void PlayVaried(const std::vector<std::shared_ptr<AudioClip>>& clips, float volume, float pitchMin, float pitchMax);
  // The same sound again in one frame would only be louder.
  void PlayOncePerFrame(const std::shared_ptr<AudioClip>& clip, float volume = 1, float pitch = 1);
  int PlayLoop(const std::shared_ptr<AudioClip>& clip, float volume = 1,
               float pitch = 1);  // a handle; 0 when nothing plays
  // Handles of loops that have ended, and 0, are ignored.
  void StopLoop(int handle);
  void StopLoopFade(int handle, float fadeSeconds);  // s of real time
  void StopAllLoops();
  void PauseLoops();  // those that play now; new ones are heard
  void ResumeLoops();

  int LoopVoiceCount() const {
    return static_cast<int>(loopVoices_.size() - fades_.size());
  }  // without those that fade
  int FadingVoiceCount() const { return static_cast<int>(fades_.size()); }

  // Falls evenly from startVolume to 0.
  static float FadeVolume(float startVolume, float elapsed, float fadeSeconds);

  void OnCreate() override;
  void OnFrame() override;

 private:
  struct FadeState {
    float startVolume;
    float elapsed;  // s of real time
    float fadeSeconds;
  };

  void EnsureVoices();
  AudioSource& AddVoice();
  AudioSource* PickVoice();
  AudioSource* Begin(const std::shared_ptr<AudioClip>& clip, float volume, float pitch, bool loop);
  void TickFades(float dt);

  std::vector<Ref<AudioSource>> voices_;
  int nextVoice_ = 0;                                      // the next to be cut off
  std::unordered_map<const AudioClip*, float> lastBegun_;  // s of real time; those that play once a frame
  std::unordered_map<int, Ref<AudioSource>> loopVoices_;   // by handle
  unsigned lastHandle_ = 0;
  std::unordered_map<int, FadeState> fades_;  // by handle
  std::vector<int> finishedFades_;            // of one frame
};

}  // namespace Doduva
