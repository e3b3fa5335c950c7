// Records one play at a time and sends its summary when the level is cleared, tried again, or the app is left.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/Names.h"
#include "game/elements/BolaElementKind.h"

namespace Doduva {

class Level;
class PlayTelemetrySession;

struct IPlayCounts {  // the level's game controller
  virtual ~IPlayCounts() = default;
  virtual int BoundCount() const = 0;
  virtual int RequiredCount() const = 0;
  virtual int ForfeitCount() const = 0;                            // dropped out of play
  virtual std::vector<std::string> ForfeitReasonList() const = 0;  // each once, in order
};

class PlayTelemetry {
 public:
  static void BeginPlay(IPlayCounts* gameController,
                        Level* gameLevel);  // once for each level; not in the try-out range
  static void NotifyThrow();
  static void NotifyElementThrow(Bola::BolaElementKind kind);
  static void NotifyMiss();
  static void NotifyBound(int members);  // so many people with one throw
  static void NotifyRetry();
  static void NotifyAppLeave();
  static void NotifyAppReturn();
  static const PlayTelemetrySession& Current();
};

}  // namespace Doduva
