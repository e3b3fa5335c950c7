// Puts the game into an empty scene: main() calls one of these and then runs frames. A cleared level is the goal of the
// run.
#pragma once

#include <string>

namespace Doduva {

class LevelRun {
 public:
  static void PlayGame();  // the whole game, from its boot on

  // One level over and over: the name or path of a packaged one, or any .json file. The game's own levels play by the
  // game's table, as they do in the game; for others, and for those below "Levels/Dev", it is what they begin with, and
  // what they say themselves holds. A tree without a Level at its root is only shown.
  // Throws std::runtime_error when there is no such level.
  static void PlayLevel(const std::string& nameOrFile);

  // From now on the goal is a little later, when it is told whom one sees at the end: EndingReport.
  static void ReportEndings() { reportsEndings_ = true; }

  // From now on whoever makes a level is told what is missing in it: LevelCheck.
  static void CheckLevels() { checksLevels_ = true; }

 private:
  static inline bool reportsEndings_ = false, checksLevels_ = false;
};

}  // namespace Doduva
