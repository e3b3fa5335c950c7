/*
 * Moves a person's mouth in time with a voice line and closes it softly afterwards. Initialize
 * supplies the director, the face and the mouth binding; BeginSpeaking then stores the cue sheet
 * and the audio source. From there OnLateFrame drives everything: it reads the playback position,
 * turns it into mouth weights, notices the end and fades the last weights out. The director is
 * told separately of a finished line, of one cut short by disabling, and of destruction.
 */
#include "game/sound/speech/SpeechSpeaker.h"

#include <numeric>

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/picture/Renderer.h"
#include "engine/sound/Sound.h"
#include "game/people/bound/RagdollBindReaction.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/face/Face.h"
#include "game/people/face/lips/LipSyncCueSheet.h"
#include "game/people/face/reactions/BindReactionSet.h"
#include "game/people/feelings/EnemyEmotionController.h"
#include "game/sound/speech/SpeechDirector.h"

namespace Doduva {

COMPONENT(SpeechSpeaker);

SpeechSpeaker::SpeechSpeaker() = default;
SpeechSpeaker::~SpeechSpeaker() = default;

void SpeechSpeaker::Initialize(SpeechDirector& director, Face& face, float mouthReleaseSeconds,
                               bool suppressStartScream) {
  director_ = &director;
  // A negative time becomes 0, which OnLateFrame takes as closing at once instead of dividing by
  // it.
  releaseSeconds_ = std::max(mouthReleaseSeconds, 0.0f);
  bindable_ = Owner().Get<Bola::RagdollBindable>();
  face_ = &face;
  SkinnedMeshRenderer* mouth = face.Mouth();
  mouth_ = mouth ? &mouth->Owner() : &face.Owner();
  // A binding that fails is only logged: the person still speaks, with a still mouth. A face
  // without a mouth mesh gets no binding and no warning.
  if (const std::string problem = mouth ? binding_.Apply(mouth) : ""; !problem.empty())
    Log::Warning(
        fmt::format("[SpeechSpeaker] {0}: 口メッシュを当てられない（口同期なしで喋る）: {1}", Owner().Name(), problem),
        this);
  auto* reaction = Owner().Get<Bola::RagdollBindReaction>();
  if (suppressStartScream && reaction) reaction->SuppressStartScream();
}

bool SpeechSpeaker::IsBound() const { return bindable_ && bindable_->IsBound(); }
Vec3 SpeechSpeaker::VoicePosition() const { return mouth_ ? mouth_->Position() : Owner().Position(); }

VoiceLineSelector::Speaker SpeechSpeaker::Feeling() const {
  VoiceLineSelector::Speaker speaker;
  if (auto* feelings = Owner().Get<Emotion::EnemyEmotionController>()) {
    speaker.emotion = feelings->CurrentKind();
    speaker.personality = feelings->TryGetSharedPersonality().value_or(FacePersonality());
  }
  const auto* reaction = Owner().Get<Bola::RagdollBindReaction>();
  // VoiceLineSelector::Rate compares this name with the voice of a line. Without a reaction set it
  // stays empty, so only lines for anybody fit.
  if (reaction && reaction->reactionSet) speaker.voice = reaction->reactionSet->name;
  return speaker;
}

// ---- The mouth ---------------------------------------------------------------------------------

void SpeechSpeaker::BeginSpeaking(const VoiceLineLibrary::Entry& line, AudioSource& voice) {
  sheet_ = line.cues;
  voice_ = &voice;
  // The cue sheet decides the end where there is one; otherwise the clip does, which must then be
  // set.
  endSeconds_ = sheet_ ? sheet_->ResolveEndSeconds() : line.clip->Length();
  releasing_ = false;
  speaking_ = true;
}

void SpeechSpeaker::StopSpeaking() {
  // A second call must not restart a fade that is already running.
  if (!speaking_) return;
  speaking_ = false;
  releasing_ = true;
  // A copy, because ShowMouth overwrites weights_ in each frame of the fade.
  releaseFrom_ = weights_;
  releasedAt_ = Time::Now();
}

void SpeechSpeaker::ShowMouth(const LipSyncWeights& weights) {
  // Kept so that StopSpeaking knows the shape from which to fade. Weights of 60 and 20 with the
  // rest at zero yield 0.8 of the mouth.
  weights_ = weights;
  binding_.SetVisemeWeights(weights);
  // As long as it speaks, the expression has only the rest of the face.
  if (face_) face_->YieldMouth(std::accumulate(weights.begin(), weights.end(), 0.0f) / 100);
}

void SpeechSpeaker::OnLateFrame() {
  if (speaking_) {
    if (voice_ && voice_->IsPlaying() && voice_->Position() < endSeconds_)
      return ShowMouth(LipSyncTimeline::Evaluate(sheet_.get(), voice_->Position()));
    // This comes before the director's call, so that the speaker already counts as silent there.
    // Should a new line begin within that call, BeginSpeaking clears releasing_ and the check
    // below keeps the fade from touching the mouth.
    StopSpeaking();
    if (director_) director_->OnSpeakerFinished(*this);
  }
  if (!releasing_) return;
  // With a release of 0.2 s, 0.05 s after the end the share is 0.25 and the mouth keeps 75% of its
  // last shape.
  const float share = releaseSeconds_ > 0 ? Clamp01((Time::Now() - releasedAt_) / releaseSeconds_) : 1;
  LipSyncWeights weights = releaseFrom_;
  for (float& weight : weights) weight *= 1 - share;
  ShowMouth(weights);
  releasing_ = share < 1;
}

void SpeechSpeaker::OnDisable() {
  const bool wasSpeaking = std::exchange(speaking_, false);
  // No fade can run while disabled, so the mouth is cleared at once. The director hears of it only
  // if a line was cut, not if just the fade was.
  if (wasSpeaking || std::exchange(releasing_, false)) ShowMouth({});
  if (wasSpeaking && director_) director_->OnSpeakerInterrupted(*this);
}

void SpeechSpeaker::OnDestroy() {
  if (director_) director_->OnSpeakerDestroyed(*this);
}

}  // namespace Doduva
