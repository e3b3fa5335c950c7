#include "game/flow/LevelRun.h"

#include <filesystem>
#include <stdexcept>

#include "engine/app/App.h"
#include "engine/core/Assets.h"
#include "game/flow/GameManager.h"
#include "game/levels/Level.h"

namespace Doduva {

namespace {
SceneObject* FindLevel(const std::string& nameOrFile) {
  if (std::filesystem::is_regular_file(nameOrFile)) return Assets::TemplateFromFile(nameOrFile);
  if (SceneObject* byPath = Assets::Template(nameOrFile)) return byPath;
  return Assets::Template("Levels/" + nameOrFile);
}

// Empty when it is there and its faults are told already.
std::string WhyNone(const std::string& nameOrFile) {
  if (std::filesystem::is_regular_file(nameOrFile) || Assets::Exists(nameOrFile)) return "";
  if (nameOrFile.ends_with(".json")) return "there is no file " + nameOrFile;
  const std::string path = nameOrFile.starts_with("Levels/") ? nameOrFile : "Levels/" + nameOrFile;
  return Assets::Exists(path) ? "" : Assets::WhyNone("level", path);
}

GameManager& StartGame() {
  SceneObject* scene = Assets::Template("Scenes/Game");
  GameManager* manager = scene ? Instantiate(*scene).InChildren<GameManager>() : nullptr;
  if (!manager) throw std::runtime_error("the scene 'Scenes/Game' is missing or has no game manager");
  Level::StateChanged->Add([](Level&, Level::State state) {
    if (state == Level::State::Completed) App::GoalReached();
  });
  return *manager;
}
}  // namespace

void LevelRun::PlayGame() { StartGame(); }

void LevelRun::PlayLevel(const std::string& nameOrFile) {
  SceneObject* level = FindLevel(nameOrFile);
  if (!level) throw std::runtime_error(WhyNone(nameOrFile));
  if (level->Get<Level>()) StartGame().onlyLevel = level;
  else Instantiate(*level);
}

}  // namespace Doduva
