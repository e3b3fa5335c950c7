// The program's shell: a window or none, the main loop, scripted touches, pictures of the run. It knows nothing of
// the game that runs in it.
#pragma once

#include <cstdint>
#include <functional>
#include <limits>
#include <optional>
#include <string>
#include <vector>

namespace Engine {

struct CommandOption;

// Times are seconds of the run: every frame counts as long as it lasts in real time, whatever the game's own clock
// does.
struct AppOptions {
  bool offscreen = false;               // no display, no sound device; as fast as the machine can go
  int width = 0, height = 0;            // pixels; 0: as the display suggests
  float notchTop = 0, notchBottom = 0;  // pixels that are out of the safe area
  float seconds = std::numeric_limits<float>::infinity();
  bool untilGoal = false;  // ends when the game says GoalReached
  std::optional<std::uint64_t> seed;
  std::string script;  // files; empty: none
  std::string data, log, sound;
  struct Picture {
    float time;
    std::string file;
  };
  std::vector<Picture> pictures;
  bool listCosts = false;                          // tells for each of them what takes its triangles and draw calls
  std::function<bool(double seconds)> afterFrame;  // for who watches a run, told how long it has lasted; false ends it

  std::vector<CommandOption> CommandLine();  // what sets all this
};

namespace App {

// Makes the first scene with `start`, then runs until something ends it. Gives the program's exit status: 0; 1 when
// the time ran out before the goal, or the goal was lost; 2 when a picture or the sound couldn't be written, or when
// the run couldn't begin, after one line on the console that says why: what `start` throws, unless that is empty
// because the log has told it.
int Run(const AppOptions& options, const std::function<void()>& start);

bool FollowsClock();  // false outside a run, and in runs where every frame counts for the same time

void GoalReached();  // said by the game, every time; ends a run that waits for it
void GoalLost();     // said by the game when it can't go on; ends such a run, too

}  // namespace App
}  // namespace Engine
