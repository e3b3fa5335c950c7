// Lets the people of a level speak, one at a time: one of them at its start, later whoever something happens to. In
// levels with the key CharacterSpeech, and in those that bring a director with settings of its own. Only people with a
// face speak.
#pragma once

#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/PerRun.h"
#include "game/Names.h"
#include "game/people/face/choice/FaceSelectionRandom.h"
#include "game/sound/speech/SpeechArbiter.h"
#include "game/sound/speech/VoiceLineSelector.h"

namespace Engine {
class AudioSource;
}

namespace Doduva {

class Level;
class SpeechSettings;
class SpeechSpeaker;
class VoiceSelectionPolicy;
struct FaceUsageContextSignal;
struct VoiceSelectionRule;

class SpeechDirector : public Component {
 public:
  std::shared_ptr<SpeechSettings> settings;  // the usual ones, when a key has brought the director
  FIELDS(settings)

  static SpeechDirector* EnsureFor(Level& level);  // null when nobody speaks there
  // Whether a line replaces the sound of what this person feels.
  static bool SuppressesEmotionSe(const SceneObject& person);

  // What the rules say to the sounds that a situation has anyhow.
  static bool ResolveSuppressStartScream(const VoiceLineLibrary& lines, const VoiceSelectionPolicy& rules);
  static bool HasSuppressingEmotionLine(const VoiceLineLibrary& lines, const VoiceSelectionPolicy& rules,
                                        const VoiceLineSelector::Speaker& speaker);
  static bool ShouldYieldToLegacyVoice(const VoiceSelectionRule* rule, bool hasLegacyVoice);

  struct PlaybackLogEntry {
    float gameTime = 0;
    std::string lineId, speakerName, detail;
    FaceUsageContext context = FaceUsageContext::None;
    float pitch = 1;
  };
  static constexpr std::size_t PlaybackLogMax = 256;
  static PerRun<std::deque<PlaybackLogEntry>> PlaybackLog;  // of all levels

  AudioSource* Voice() const { return voice_.get(); }
  SpeechSpeaker* ActiveSpeaker() const { return activeSpeaker_.get(); }

  // Told by speakers.
  void OnSpeakerFinished(SpeechSpeaker& speaker);
  void OnSpeakerInterrupted(SpeechSpeaker& speaker);
  void OnSpeakerDestroyed(SpeechSpeaker& speaker);

  SpeechDirector();
  ~SpeechDirector() override;
  void OnEnable() override;
  void OnFrame() override;
  void OnLateFrame() override;
  void OnDisable() override;

 private:
  void Setup();
  SpeechSpeaker* Attach(SceneObject& person);

  void SayStartLine();
  void SayIdleLine();
  void ScheduleIdleLine();
  void HandleSignal(const FaceUsageContextSignal& signal);
  void Consider(const FaceUsageContextSignal& signal, SpeechSpeaker& speaker);
  bool IsLucky(const VoiceSelectionRule& rule);
  void Request(SpeechSpeaker& speaker, FaceUsageContext context, std::string detail, const VoiceSelectionRule& rule,
               const VoiceLineLibrary::Entry& line);
  void PlayDueLine();
  void Play(const SpeechRequest& request);
  void StopPlayback();

  bool suppressStartScream_ = false;  // lines replace it
  Ref<AudioSource> voice_;
  SpeechArbiter arbiter_;
  std::vector<Ref<SpeechSpeaker>> speakers_;
  Ref<SpeechSpeaker> activeSpeaker_;  // whose line is heard
  FaceSelectionRandom random_;
  std::string previousLineId_;
  std::optional<float> startLineAt_, nextIdleAt_;  // s of game time
};

}  // namespace Doduva
