// Puts the game into an empty scene: main() calls one of these and then runs frames. A cleared level is the goal of the run.
#pragma once

#include <string>

namespace Doduva {

class LevelRun {
 public:
  static void PlayGame();  // the whole game, from its boot on

  // One level over and over: the name or path of a packaged one, or any .json file. It keeps its own switches and keys.
  // Throws std::runtime_error when there is no such level. A tree without a Level at its root is only shown.
  static void PlayLevel(const std::string& nameOrFile);
};

}  // namespace Doduva
