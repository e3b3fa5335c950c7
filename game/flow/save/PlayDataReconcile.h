// What stands when the copies of the progress record say different things.
#pragma once

#include "game/flow/save/PlayDataLoadOutcome.h"

namespace Doduva {

class PlayData;

class PlayDataReconcile {
 public:
  static constexpr int DefaultMaxBindJump = 500;  // binds between two saves; 0 allows any

  static PlayDataMonotonicVerdict CheckMonotonic(int fileValue, int mirrorHighWater, int maxDelta);
  static int ResolveTotalBindCount(int fileValue, int mirrorHighWater, int maxDelta);  // cuts a jump, leaves a rollback
  static int ResolveHighWater(int fileValue, int mirrorHighWater);                     // of what only grows
  static int ClampSpentToTotal(int spent, int total);

  // Two copies of one save that differ, and nobody can tell which is right: the player keeps the better of both.
  static void KeepTheBetter(PlayData& data, const PlayData& twin);
};

}  // namespace Doduva
