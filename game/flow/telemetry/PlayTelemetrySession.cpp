/*
 * Holds the counts of one play between Begin, which wipes whatever was there, and TryClose, which
 * returns true once. Counting calls outside that span are ignored. TryLeave leaves the play open
 * and only latches, until Return releases it. Summarize copies the values and works after closing
 * too.
 */
#include "game/flow/telemetry/PlayTelemetrySession.h"

#include <algorithm>

namespace Doduva {

void PlayTelemetrySession::Begin(std::string levelName, int levelIndex, int playSeq, int attempt,
                                 Bola::BolaElementKind equipped, std::vector<int> ownedKinds, float startTime) {
  *this = {};
  LevelName = std::move(levelName);
  LevelIndex = levelIndex;
  PlaySeq = playSeq;
  Attempt = attempt;
  Equipped = equipped;
  Owned = std::move(ownedKinds);
  StartTime = startTime;
  Open = true;
}

void PlayTelemetrySession::CountThrow() {
  if (Open) ++Throws;
}

void PlayTelemetrySession::CountMiss() {
  if (Open) ++Miss;
}

void PlayTelemetrySession::CountElementThrow(Bola::BolaElementKind kind) {
  if (!Open || kind == Bola::BolaElementKind::None) return;
  ++ThrowsElement;
  const int number = static_cast<int>(kind);
  // Kinds thrown as 2, 5, 2 give a ThrowsElement of 3 but Elements of 2, 5.
  if (std::find(Elements.begin(), Elements.end(), number) == Elements.end()) Elements.push_back(number);
}

void PlayTelemetrySession::CountBound(int members) {
  if (Open) ClusterMax = std::max(ClusterMax, members);
}

bool PlayTelemetrySession::TryClose() { return std::exchange(Open, false); }

bool PlayTelemetrySession::TryLeave(bool levelPlaying, bool adPlaying) {
  // A refusal doesn't set the latch, so a leave during an ad doesn't use up the one report of this
  // absence.
  if (adPlaying || !Open || LeaveLatched || !levelPlaying) return false;
  LeaveLatched = true;
  return true;
}

TnEvents::PlaySummary PlayTelemetrySession::Summarize(std::string_view outcome, float now) const {
  TnEvents::PlaySummary summary;
  summary.LevelName = LevelName;
  summary.LevelIndex = LevelIndex;
  summary.PlaySeq = PlaySeq;
  summary.Attempt = Attempt;
  summary.Outcome = outcome;
  summary.ClusterMax = ClusterMax;
  summary.Equipped = Equipped;
  summary.Owned = Owned;
  summary.Elements = Elements;
  summary.ThrowsElement = ThrowsElement;
  summary.Throws = Throws;
  summary.Miss = Miss;
  summary.PlaySec = std::max(0.0, double{now} - StartTime);
  return summary;
}

int PlayTelemetrySession::NextAttempt(int previousAttempt, int previousLevelIndex, int levelIndex) {
  // After attempt 2 at level 5, level 5 again gives 3 and level 6 gives 1. A stored attempt of
  // zero or less also starts at 1.
  return previousLevelIndex == levelIndex && previousAttempt > 0 ? previousAttempt + 1 : 1;
}

}  // namespace Doduva
