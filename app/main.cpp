// Puts engine and game together and reads the command line.
#include <stdexcept>

#include "engine/app/App.h"
#include "engine/app/CommandLine.h"
#include "game/flow/LevelRun.h"
#include "game/services/phone/PhoneSdks.h"

// Ends with status 2 when the command line can't be read, 0 after the help, and otherwise with
// what App::Run returns.
int main(int count, char** words) {
  Engine::AppOptions run;
  std::string level;
  bool showHelp = false;

  // The game's options join the engine's in one list, so a single reading and a single help text
  // cover both. Their lambdas write to locals of main, which outlive the reading.
  std::vector<Engine::CommandOption> options = run.CommandLine();
  options.push_back({"--level", "NAME or FILE.json", "plays one level over and over; its number will do",
                     [&](const std::string& name) { level = name; }});
  options.push_back({"--until-clear", "", "ends at the first cleared level; status 1 when the time runs out first",
                     [&](const std::string&) { run.untilGoal = true; }});
  options.push_back({"--ending", "", "as --until-clear, and tells how many of its people are in the picture then",
                     [&](const std::string&) {
                       run.untilGoal = true;
                       Doduva::LevelRun::ReportEndings();
                     }});
  options.push_back({"--events", "", "logs the events of the game's analytics",
                     [](const std::string&) { Pelko::HyperCasual::PhoneSdks::LogEvents(true); }});
  options.push_back({"--help", "", "this list", [&](const std::string&) { showHelp = true; }});
  try {
    // The first word is the program's own name and is skipped.
    ReadCommandLine({words + 1, words + count}, options);
  } catch (const std::runtime_error& problem) {
    fmt::print(stderr, "{}\n", problem.what());
    return 2;
  }
  // Looked at after the whole line has been read, so an error thrown for another word wins over
  // --help.
  if (showHelp) {
    fmt::print("{}", HelpFor(options));
    return 0;
  }
  Doduva::LevelRun::CheckLevels();
  // The lambda refers to level, which stays alive because Run is called from within main. An empty
  // name means the whole game.
  return Engine::App::Run(run,
                          [&] { level.empty() ? Doduva::LevelRun::PlayGame() : Doduva::LevelRun::PlayLevel(level); });
}
