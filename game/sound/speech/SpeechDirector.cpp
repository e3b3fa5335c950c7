/*
 * Turns the level's start, an idle timer and face signals into lines spoken through one
 * AudioSource. A cause has to pass its policy rule, a draw of luck and the line selector before
 * Request puts it to the arbiter; PlayDueLine then starts whatever is due, at once or in a later
 * frame. Speakers report when they finish, are interrupted or are destroyed, and those reports
 * keep arbiter_, activeSpeaker_ and voice_ in step. Until Setup has made voice_, frames and
 * signals have no effect.
 */
#include "game/sound/speech/SpeechDirector.h"

#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/sound/Sound.h"
#include "game/levels/FeatureKeys.h"
#include "game/levels/Level.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/face/Face.h"
#include "game/people/face/choice/FaceUsageContextRelay.h"
#include "game/people/face/lips/LipSyncCueSheet.h"
#include "game/sound/speech/SpeechSettings.h"
#include "game/sound/speech/SpeechSpeaker.h"
#include "game/sound/speech/VoiceSelectionPolicy.h"

namespace Doduva {

COMPONENT(SpeechDirector);

PerRun<std::deque<SpeechDirector::PlaybackLogEntry>> SpeechDirector::PlaybackLog;

namespace {
constexpr const char *StartDetail = "start", *IdleDetail = "idle";

const AfterFirstScene install([] { Level::Started->Add(&SpeechDirector::EnsureFor); });

// A rule whose chance is 0 never yields a line, so it must not silence the sound that the line
// would replace.
bool MayReplaceSounds(const VoiceSelectionRule* rule) {
  return rule && rule->legacySe == LegacySePolicy::Suppress && rule->chance01 > 0;
}
}  // namespace

SpeechDirector::SpeechDirector() = default;
SpeechDirector::~SpeechDirector() = default;

// ---- At the level's start ----------------------------------------------------------------------

SpeechDirector* SpeechDirector::EnsureFor(Level& level) {
  auto* director = level.Owner().Get<SpeechDirector>();
  // A voice means that Setup has run, so repeated calls change nothing. A director already placed
  // on the level needs no feature key and keeps its own settings.
  if (director && director->voice_) return director;
  if (!director && !FeatureKeys::IsOn(LevelFeatureKeys::CharacterSpeech, &level)) return nullptr;
  auto settings = director ? director->settings : Assets::Load<SpeechSettings>(SpeechSettings::ResourcePath);
  // Later code dereferences library and policy unchecked, so no director is set up without both.
  if (!settings || !settings->library || !settings->policy) {
    Log::Warning(
        "[SpeechDirector] SpeechSettings（Speech/SpeechSettings_LT012）が無いか結線が欠けている。セリフ音声は鳴らさない",
        &level);
    return nullptr;
  }
  if (!director) director = &level.Owner().Add<SpeechDirector>();
  director->settings = std::move(settings);
  director->Setup();
  return director;
}

void SpeechDirector::Setup() {
  suppressStartScream_ = ResolveSuppressStartScream(*settings->library, *settings->policy);
  // The id is mixed in so that directors made at the same clock value get different seeds.
  random_ = FaceSelectionRandom(static_cast<std::uint32_t>(Id()) ^ static_cast<std::uint32_t>(Random::ClockSeed()));
  // The voice has an object of its own because it is moved to whoever speaks.
  voice_ = &(new SceneObject("SpeechVoice", &Owner()))->Add<AudioSource>();
  settings->ApplySpatial(*voice_);
  // Includes inactive people, so those switched on later are speakers already.
  for (auto* person : Owner().AllInChildren<Bola::RagdollBindable>(Search::IncludeInactive)) Attach(person->Owner());
  startLineAt_ = Time::Now() + settings->startLineDelaySeconds;
  ScheduleIdleLine();
  Log::Info(fmt::format("[SpeechDirector] {0}: 話者 {1} 体・行 {2}・Wa 抑止={3}", Owner().Name(), speakers_.size(),
                        settings->library->entries.size(), suppressStartScream_ ? 1 : 0),
            this);
}

// Can be called again for the same person: HandleSignal does so with each signal it takes, which
// also brings in people who joined after Setup. Null for someone without a Face.
SpeechSpeaker* SpeechDirector::Attach(SceneObject& person) {
  if (auto* present = person.Get<SpeechSpeaker>()) return present;
  auto* face = person.InChildren<Face>(Search::IncludeInactive);
  if (!face) return nullptr;
  auto& speaker = person.Add<SpeechSpeaker>();
  speaker.Initialize(*this, *face, settings->mouthReleaseSeconds, suppressStartScream_);
  speakers_.push_back(&speaker);
  return &speaker;
}

// Needs a line with a clip besides the rule; otherwise the scream would be dropped with nothing in
// its place.
bool SpeechDirector::ResolveSuppressStartScream(const VoiceLineLibrary& lines, const VoiceSelectionPolicy& rules) {
  return MayReplaceSounds(rules.Resolve(FaceUsageContext::Binding, {})) &&
         std::any_of(lines.entries.begin(), lines.entries.end(),
                     [](const auto& line) { return line.clip && line.MayBeUsedFor(FaceUsageContext::Binding); });
}

bool SpeechDirector::HasSuppressingEmotionLine(const VoiceLineLibrary& lines, const VoiceSelectionPolicy& rules,
                                               const VoiceLineSelector::Speaker& speaker) {
  const VoiceSelectionRule* rule = rules.Resolve(FaceUsageContext::EmotionChanged, {});
  return MayReplaceSounds(rule) && std::any_of(lines.entries.begin(), lines.entries.end(), [&](const auto& line) {
           // Rate is given no random source, so asking does not shift the draws of later lines.
           return VoiceLineSelector::Rate(line, *rule, FaceUsageContext::EmotionChanged, speaker).entry;
         });
}

bool SpeechDirector::ShouldYieldToLegacyVoice(const VoiceSelectionRule* rule, bool hasLegacyVoice) {
  return rule && hasLegacyVoice && rule->legacySe == LegacySePolicy::Yield;
}

bool SpeechDirector::SuppressesEmotionSe(const SceneObject& person) {
  const auto* director = person.InParents<SpeechDirector>();
  const auto* speaker = person.Get<SpeechSpeaker>();
  // voice_ is tested before the settings are dereferenced: it is set only after EnsureFor has
  // found library and policy.
  return director && director->IsActiveAndEnabled() && director->voice_ && speaker &&
         HasSuppressingEmotionLine(*director->settings->library, *director->settings->policy, speaker->Feeling());
}

void SpeechDirector::OnEnable() {
  // The callback holds this, so OnDisable has to take it off again. Signals may come before Setup;
  // HandleSignal drops them while there is no voice.
  FaceUsageContextRelay::Listen(this, [this](const FaceUsageContextSignal& signal) { HandleSignal(signal); });
}

void SpeechDirector::OnDisable() {
  FaceUsageContextRelay::StopListening(this);
  StopPlayback();
  // Drops the reserved and the waiting line too, so neither begins after the director is enabled
  // again.
  arbiter_.Clear();
}

// ---- Frames ------------------------------------------------------------------------------------

void SpeechDirector::OnFrame() {
  if (!voice_) return;
  if (startLineAt_ && Time::Now() >= *startLineAt_) SayStartLine();
  if (nextIdleAt_ && Time::Now() >= *nextIdleAt_) SayIdleLine();
  // Asked in each frame because a delayed or waiting line comes due without a new request.
  PlayDueLine();
}

void SpeechDirector::OnLateFrame() {
  // Keeps the sound at the mouth while the speaker moves. activeSpeaker_ is set only by Play,
  // which needs voice_, so voice_ is not tested again.
  if (activeSpeaker_) voice_->Owner().SetPosition(activeSpeaker_->VoicePosition());
}

// ---- What is said ------------------------------------------------------------------------------

bool SpeechDirector::IsLucky(const VoiceSelectionRule& rule) {
  // Chances of 0 and of 1 or more are settled without drawing from random_.
  return rule.chance01 > 0 && (rule.chance01 >= 1 || random_.Next01() < rule.chance01);
}

// By whom it suits best.
void SpeechDirector::SayStartLine() {
  // Cleared first, so the start line gets one try even when nobody can say it.
  startLineAt_.reset();
  const VoiceSelectionRule* rule = settings->policy->Resolve(FaceUsageContext::Normal, StartDetail);
  if (!rule || !IsLucky(*rule)) return;
  struct Pick {
    SpeechSpeaker* speaker;
    VoiceSelectionResult line;
  };
  std::vector<Pick> picks;
  float sum = 0;
  for (const auto& speaker : speakers_) {
    if (!speaker || !speaker->IsFree()) continue;
    const auto line = VoiceLineSelector::Select(*settings->library, *rule, FaceUsageContext::Normal, speaker->Feeling(),
                                                previousLineId_, random_);
    if (!line.entry) continue;
    picks.push_back({speaker.get(), line});
    sum += line.weight;
  }
  if (picks.empty()) return;
  // Draws a speaker in proportion to line weight. With weights 1 and 3 a draw of 0.5 leaves 2, the
  // first takes it to 1, and the second is chosen. The search stops short of the last pick, which
  // is thus the answer whenever no earlier one fits, rounding included.
  float left = random_.Next01() * sum;
  const auto chosen =
      std::find_if(picks.begin(), picks.end() - 1, [&](const Pick& pick) { return (left -= pick.line.weight) < 0; });
  Request(*chosen->speaker, FaceUsageContext::Normal, StartDetail, *rule, *chosen->line.entry);
}

void SpeechDirector::ScheduleIdleLine() {
  const float least = settings->idleIntervalMinSeconds, most = std::max(least, settings->idleIntervalMaxSeconds);
  if (most > 0) nextIdleAt_ = Time::Now() + Lerp(least, most, random_.Next01());
}

void SpeechDirector::SayIdleLine() {
  // Done before anything can return, so a round in which nobody is idle does not end the idle
  // lines.
  ScheduleIdleLine();
  std::vector<SpeechSpeaker*> idle;
  for (const auto& speaker : speakers_)
    if (speaker && speaker->IsFree() && speaker->damagedUntil <= Time::Now()) idle.push_back(speaker.get());
  if (idle.empty()) return;
  // Among 3 idle speakers a draw of 0.5 gives 1.5, cut to index 1.
  SpeechSpeaker& speaker = *idle[static_cast<std::size_t>(random_.Next01() * static_cast<float>(idle.size()))];
  Consider({&speaker.Owner(), FaceUsageContext::Normal, speaker.Feeling().emotion, IdleDetail}, speaker);
}

void SpeechDirector::HandleSignal(const FaceUsageContextSignal& signal) {
  constexpr float leastDamage = 1.5f;  // s
  // Normal is left to the start and idle lines, and people outside this level's object are not its
  // concern.
  if (!voice_ || !signal.root || signal.context <= FaceUsageContext::Normal || !signal.root->IsBelow(Owner())) return;
  SpeechSpeaker* speaker = Attach(*signal.root);
  if (!speaker || !speaker->IsActiveAndEnabled()) return;
  // Noted before the line is considered, so idle lines hold off even if this one is refused. A
  // hint of 0.4 s still counts as 1.5 s.
  if (Shares(signal.context, FaceUsageContext::Damage))
    speaker->damagedUntil = Time::Now() + std::max(signal.durationHint, leastDamage);
  Consider(signal, *speaker);
}

void SpeechDirector::Consider(const FaceUsageContextSignal& signal, SpeechSpeaker& speaker) {
  const VoiceSelectionRule* rule = settings->policy->Resolve(signal.context, signal.detail);
  // Luck comes last, so a missing or yielding rule uses up no random number.
  if (!rule || ShouldYieldToLegacyVoice(rule, signal.hasLegacyVoice) || !IsLucky(*rule)) return;
  VoiceLineSelector::Speaker feeling = speaker.Feeling();
  // The emotion comes from the signal, the rest of the feeling from the speaker.
  feeling.emotion = signal.emotion;
  const auto line =
      VoiceLineSelector::Select(*settings->library, *rule, signal.context, feeling, previousLineId_, random_);
  if (line.entry) Request(speaker, signal.context, signal.detail, *rule, *line.entry);
}

void SpeechDirector::Request(SpeechSpeaker& speaker, FaceUsageContext context, std::string detail,
                             const VoiceSelectionRule& rule, const VoiceLineLibrary::Entry& line) {
  // Cues, where there are any, decide when the line counts as over; the arbiter measures waiting
  // and overdue time by this.
  const float seconds = line.cues ? line.cues->ResolveEndSeconds() : line.clip->Length();
  const SpeechDecision decision = arbiter_.Decide({speaker.Owner().Id(), context, line.id, std::move(detail), seconds,
                                                   rule.cooldownSeconds, rule.startDelaySeconds},
                                                  Time::Now());
  // The arbiter has already given the place to the new line. The old one is silenced here because
  // the new one may begin only after a delay.
  if (decision == SpeechDecision::Interrupt) StopPlayback();
  if (decision != SpeechDecision::Reject) PlayDueLine();
}

// ---- The voice ---------------------------------------------------------------------------------

void SpeechDirector::PlayDueLine() {
  if (const auto due = arbiter_.TryPopDue(Time::Now())) Play(*due);
}

// The request carries ids, since the speaker or the line may be gone by the time it is due; both
// are looked up afresh.
void SpeechDirector::Play(const SpeechRequest& request) {
  const auto found = std::find_if(speakers_.begin(), speakers_.end(),
                                  [&](const auto& one) { return one && one->Owner().Id() == request.speakerId; });
  const VoiceLineLibrary::Entry* line = settings->library->Find(request.lineId);
  if (found == speakers_.end() || !(*found)->IsActiveAndEnabled() || !line || !line->clip) {
    // The arbiter already counts this line as begun. Without the cancel it would hold the place
    // until its end and the grace period had passed.
    arbiter_.CancelSpeaker(request.speakerId, Time::Now());
    return;
  }
  SpeechSpeaker& speaker = **found;
  // A line that the arbiter gave up as overdue may still be sounding.
  StopPlayback();
  voice_->Owner().SetPosition(speaker.VoicePosition());
  voice_->clip = line->clip;
  voice_->volume = Clamp01(line->volume * settings->masterVolume);
  // With a jitter of 0.04, a draw of 0.75 gives pitch 1.02.
  voice_->pitch = settings->pitchJitter > 0 ? 1 + settings->pitchJitter * (2 * random_.Next01() - 1) : 1;
  voice_->Play();
  speaker.BeginSpeaking(*line, *voice_);
  activeSpeaker_ = &speaker;
  previousLineId_ = line->id;
  if (PlaybackLog->size() == PlaybackLogMax) PlaybackLog->pop_front();
  PlaybackLog->push_back(
      {Time::Now(), line->id, speaker.Owner().Name(), request.detail, request.context, voice_->pitch});
}

// Does not touch the arbiter; callers settle its state themselves.
void SpeechDirector::StopPlayback() {
  if (activeSpeaker_) activeSpeaker_->StopSpeaking();
  activeSpeaker_ = nullptr;
  if (voice_) voice_->Stop();
}

void SpeechDirector::OnSpeakerFinished(SpeechSpeaker& speaker) {
  // A late report from a speaker whose line has been replaced must not end the present one.
  if (activeSpeaker_ != &speaker) return;
  StopPlayback();
  // May move the waiting line up; OnFrame then plays it when it is due.
  arbiter_.NotifyEnded(Time::Now());
}

void SpeechDirector::OnSpeakerInterrupted(SpeechSpeaker& speaker) {
  // CancelSpeaker stands first so that it is called in any case and also drops lines not yet
  // begun. The second test catches a sound that goes on after the arbiter has let its line go.
  if (arbiter_.CancelSpeaker(speaker.Owner().Id(), Time::Now()) || activeSpeaker_ == Ref<SpeechSpeaker>(&speaker))
    StopPlayback();
}

void SpeechDirector::OnSpeakerDestroyed(SpeechSpeaker& speaker) {
  // Taken off the list first, so Play can no longer find this speaker.
  std::erase(speakers_, Ref<SpeechSpeaker>(&speaker));
  OnSpeakerInterrupted(speaker);
}

}  // namespace Doduva
