// What is counted of one play: one attempt at one level.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/Names.h"
#include "game/flow/telemetry/TnEvents.h"

namespace Doduva {

class PlayTelemetrySession {
 public:
  std::string LevelName;
  int LevelIndex = 0;
  int PlaySeq = 0;                                               // over the whole install
  int Attempt = 0;                                               // at this level, from 1
  Bola::BolaElementKind Equipped = Bola::BolaElementKind::None;  // at the start
  float StartTime = 0;                                           // s of game time
  bool Open = false;
  bool LeaveLatched = false;  // this absence from the app has been told
  int Throws = 0, ThrowsElement = 0, Miss = 0, ClusterMax = 0;
  std::vector<int> Owned;     // element kinds unlocked at the start
  std::vector<int> Elements;  // element kinds thrown, in order of their first throw

  // Opens a play with these facts and counts from zero.
  void Begin(std::string levelName, int levelIndex, int playSeq, int attempt, Bola::BolaElementKind equipped,
             std::vector<int> ownedKinds, float startTime);
  void CountThrow();
  void CountMiss();
  void CountElementThrow(Bola::BolaElementKind kind);
  void CountBound(int members);                      // keeps the largest bundle
  bool TryClose();                                   // false when none is open
  bool TryLeave(bool levelPlaying, bool adPlaying);  // true: tell it; once for each absence
  void Return() { LeaveLatched = false; }

  TnEvents::PlaySummary Summarize(std::string_view outcome, float now) const;  // without the level's own counts
  static int NextAttempt(int previousAttempt, int previousLevelIndex, int levelIndex);
};

}  // namespace Doduva
