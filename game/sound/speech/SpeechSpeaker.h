// A person that can speak: it moves its mouth to the line that its level's director plays.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/face/lips/LipSyncMouthBinding.h"
#include "game/sound/speech/VoiceLineSelector.h"

namespace Engine {
class AudioSource;
}
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class LipSyncCueSheet;
class SpeechDirector;
class Face;

class SpeechSpeaker : public Component {
 public:
  static constexpr bool Single = true;

  float damagedUntil = 0;  // s of game time: meanwhile it has other things to say

  void Initialize(SpeechDirector& director, Face& face, float mouthReleaseSeconds, bool suppressStartScream);
  void BeginSpeaking(const VoiceLineLibrary::Entry& line, AudioSource& voice);
  void StopSpeaking();

  bool IsSpeaking() const { return speaking_; }
  bool IsBound() const;
  bool IsFree() const { return IsActiveAndEnabled() && !IsBound() && !speaking_; }  // for lines that nothing has caused
  VoiceLineSelector::Speaker Feeling() const;
  Vec3 VoicePosition() const;

  SpeechSpeaker();
  ~SpeechSpeaker() override;
  void OnLateFrame() override;
  void OnDisable() override;
  void OnDestroy() override;

 private:
  void ShowMouth(const LipSyncWeights& weights);

  Ref<SpeechDirector> director_;
  Ref<Face> face_;
  Ref<SceneObject> mouth_;
  Ref<Bola::RagdollBindable> bindable_;
  LipSyncMouthBinding binding_;
  LipSyncWeights weights_{}, releaseFrom_{};
  float releaseSeconds_ = 0;
  float releasedAt_ = 0;  // s of game time
  bool speaking_ = false, releasing_ = false;
  std::shared_ptr<LipSyncCueSheet> sheet_;
  Ref<AudioSource> voice_;
  float endSeconds_ = 0;  // of the recording
};

}  // namespace Doduva
