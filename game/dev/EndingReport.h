// Tells of every cleared level how many of its people one sees while "CLEAR!" stands there: bound, inside the picture,
// neither under water nor behind a wall; and where the others are. That is the goal of the run then.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva {

class Level;

class EndingReport {
 public:
  static Routine TellOf(Ref<Level> level);  // once it is cleared; until then the run is as without a report

 private:
  static void Tell(const Level& level);
};

}  // namespace Doduva
