// Puts engine and game together and reads the command line.
#include <filesystem>
#include <stdexcept>

#include "engine/app/App.h"
#include "engine/app/CommandLine.h"
#include "engine/core/Assets.h"
#include "engine/core/SceneObject.h"

using namespace Engine;

namespace {

// A packaged level by its name or path, or any file.
SceneObject* FindLevel(const std::string& level) {
  if (std::filesystem::is_regular_file(level)) return Assets::TemplateFromFile(level);
  if (SceneObject* named = Assets::Template(level)) return named;
  return Assets::Template("Levels/" + level);
}

void StartLevel(const std::string& level) {
  SceneObject* found = FindLevel(level);
  if (!found) throw std::runtime_error(fmt::format("there is no level '{}'", level));
  Instantiate(*found);
}

}  // namespace

int main(int count, char** words) {
  AppOptions run;
  std::string level = "Dev/Sandbox";
  bool showHelp = false;

  std::vector<CommandOption> options = run.CommandLine();
  options.push_back({"--level", "NAME or FILE.json", "plays one level over and over", [&](const std::string& name) { level = name; }});
  options.push_back({"--until-clear", "", "ends at the first cleared level; status 1 when the time runs out", [&](const std::string&) { run.untilGoal = true; }});
  options.push_back({"--help", "", "this list", [&](const std::string&) { showHelp = true; }});
  try {
    ReadCommandLine({words + 1, words + count}, options);
  } catch (const std::runtime_error& problem) {
    fmt::print(stderr, "{}\n", problem.what());
    return 2;
  }
  if (showHelp) {
    fmt::print("{}", HelpFor(options));
    return 0;
  }
  return App::Run(run, [&] { StartLevel(level); });
}
