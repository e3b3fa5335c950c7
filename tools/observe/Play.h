// One run of the game, as ./play has it, under the observer's eyes.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/app/App.h"

struct RunPlan {
  std::string level;    // "Level_012_StreetParty", or a .json file
  std::string element;  // "Ice"; empty: the level's own bolas
  std::string script;   // touches; empty: strokes as chance has it
  std::uint64_t seed = 1;
  std::string folder;   // for the files that its command needs
  bool clears = false;  // its script ends the level
  std::vector<Engine::AppOptions::Picture> pictures;

  std::string Name() const;      // as findings have it
  std::string Command() const;   // that plays it again
  std::string FileName() const;  // in the folder, without an ending
  std::string LevelFile() const;
  std::string ScriptFile() const;
};

// Tells every finding on a line of its own, with the command that shows it; returns how many there were.
int PlayObserved(const RunPlan& plan);
