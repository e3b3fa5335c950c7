/*
 * Gathers what happens in the play under way and sends it as one summary with an outcome.
 * BeginPlay subscribes to the level and bola events and opens the session; until then the notices
 * for throws, misses and binds change nothing. A clear or a retry closes the session, so only the
 * first of the two sends a summary. Leaving the app sends one too but keeps the session open.
 */
#include "game/flow/telemetry/PlayTelemetry.h"

#include "engine/core/PerRun.h"
#include "engine/core/Time.h"
#include "game/elements/ammo/BolaAmmoRuntime.h"
#include "game/flow/Main.h"
#include "game/flow/save/PlayData.h"
#include "game/flow/telemetry/PlayTelemetrySession.h"
#include "game/levels/Level.h"
#include "game/rope/BolaSimulation.h"
#include "game/throw/BolaLauncher.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva {

namespace {
struct Record {
  PlayTelemetrySession session;
  Ref<IPlayCounts> controller;  // of the open play
  Ref<Level> level;
  bool isListening = false;
};
PerRun<Record> record;

// The session gives its own counts and the controller adds bound, required and forfeits as they
// stand at this moment. Without a controller these keep their defaults.
void Send(std::string_view outcome) {
  TnEvents::PlaySummary summary = record->session.Summarize(outcome, Time::Now());
  if (const IPlayCounts* counts = record->controller.get()) {
    summary.Bound = counts->BoundCount();
    summary.Required = counts->RequiredCount();
    summary.Forfeit = counts->ForfeitCount();
    summary.ForfeitBy = counts->ForfeitReasonList();
  }
  TnEvents::SendPlay(summary);
}

void OnLevelStateChanged(Level& changed, Level::State state) {
  // TryClose stands last because it changes the session: asked earlier, it would end the play when
  // some other level is completed.
  if (state == Level::State::Completed && record->level == &changed && record->session.TryClose())
    Send(TnEvents::OutcomeClear);
}

void Listen() {
  Level::StateChanged->Add(&OnLevelStateChanged);
  Bola::BolaView::Bound->Add(
      [](const Bola::BolaView& bola) { PlayTelemetry::NotifyBound(static_cast<int>(bola.BoundMembers().size())); });
  Bola::BolaView::Missed->Add([](const Bola::BolaView& bola) {
    if (bola.Sim()->HitTargetId() < 0) PlayTelemetry::NotifyMiss();
  });
}
}  // namespace

void PlayTelemetry::BeginPlay(IPlayCounts* gameController, Level* gameLevel) {
  if (!gameController || !gameLevel || Bola::BolaLauncher::IsRangeSessionRunning()) return;
  // The exchange sets the flag and yields its old value, so the handlers are added once. Added
  // again with the next play, they would count each miss twice.
  if (!std::exchange(record->isListening, true)) Listen();
  record->controller = gameController;
  record->level = gameLevel;

  int levelIndex = 0, playSeq = 1, attempt = 1;
  std::vector<int> owned;
  if (PlayData* data = Main::PlayData()) {
    levelIndex = data->levelIndex;
    // A negative stored number counts as zero: -3 gives 1, 7 gives 8.
    playSeq = data->telemetryPlaySeq = std::max(data->telemetryPlaySeq, 0) + 1;
    attempt = data->telemetryAttempt =
        PlayTelemetrySession::NextAttempt(data->telemetryAttempt, data->telemetryAttemptLevelIndex, levelIndex);
    // Only now may the stored level change: NextAttempt above compares it with the new one, and
    // would otherwise take every level for a repeated one.
    data->telemetryAttemptLevelIndex = levelIndex;
    owned = data->unlockedElementKinds;
  }
  record->session.Begin(gameLevel->TemplateName(), levelIndex, playSeq, attempt, Bola::BolaAmmoRuntime::ArmedKind(),
                        std::move(owned), Time::Now());
}

void PlayTelemetry::NotifyThrow() {
  if (!Bola::BolaLauncher::IsRangeSessionRunning()) record->session.CountThrow();
}
void PlayTelemetry::NotifyElementThrow(Bola::BolaElementKind kind) { record->session.CountElementThrow(kind); }
void PlayTelemetry::NotifyMiss() {
  if (!Bola::BolaLauncher::IsRangeSessionRunning()) record->session.CountMiss();
}
void PlayTelemetry::NotifyBound(int members) {
  if (!Bola::BolaLauncher::IsRangeSessionRunning()) record->session.CountBound(members);
}

void PlayTelemetry::NotifyRetry() {
  if (record->session.TryClose()) Send(TnEvents::OutcomeRetry);
}

// The play goes on when the player returns: a later clear tells of it again.
void PlayTelemetry::NotifyAppLeave() {
  const bool isPlaying = record->level && record->level->IsPlaying();
  if (record->session.TryLeave(isPlaying, Main::AdPlaying())) Send(TnEvents::OutcomePause);
}

void PlayTelemetry::NotifyAppReturn() { record->session.Return(); }

const PlayTelemetrySession& PlayTelemetry::Current() { return record->session; }

}  // namespace Doduva
