/*
 * Starts the game from its packaged scene, either whole or tied to a single level. For a single
 * level, a number, name or file is resolved to a template, which is handed to the new scene's game
 * manager before frames run. A level that isn't the game's own also gets the values of the first
 * table beneath its own fields, written into the template itself. A listener on the level states
 * turns a completed level into the goal of the run.
 */
#include "game/flow/LevelRun.h"

#include <filesystem>
#include <fstream>
#include <iterator>
#include <set>
#include <stdexcept>

#include "engine/app/App.h"
#include "engine/core/Alike.h"
#include "engine/core/Assets.h"
#include "engine/core/JsonFields.h"
#include "engine/core/Log.h"
#include "game/dev/EndingReport.h"
#include "game/dev/LevelCheck.h"
#include "game/flow/GameManager.h"
#include "game/levels/Level.h"
#include "game/levels/LevelTable.h"

namespace Doduva {

namespace {
namespace fs = std::filesystem;

// "7" and "PlazaStatue" are Levels/Level_007_PlazaStatue; empty when none is.
std::string NumberedLevel(const std::string& numberOrName) {
  // With an error code, a missing Levels folder gives an empty walk and not an exception.
  std::error_code error;
  for (const auto& entry : fs::directory_iterator(Assets::Root() + "/Levels", error)) {
    const std::string file = entry.path().stem();  // Level_007_PlazaStatue
    int number = 0, end = 0;
    // %n doesn't count towards the result, so 1 means that the number was read; end stays 0 when
    // no underscore follows the digits. Level_007_PlazaStatue gives number 7 and end 10, where the
    // name begins.
    if (std::sscanf(file.c_str(), "Level_%d_%n", &number, &end) != 1 || end == 0) continue;
    if (numberOrName == std::to_string(number) || IsSameWord(numberOrName, file.substr(static_cast<std::size_t>(end))))
      return "Levels/" + file;
  }
  return "";
}

// The path of a packaged template, which may be given as a file; otherwise the file.
std::string FindLevel(const std::string& nameOrFile) {
  // A file on disk goes before a packaged path, and that before a number or bare name.
  if (!fs::is_regular_file(nameOrFile)) {
    if (Assets::Exists(nameOrFile)) return nameOrFile;
    const std::string numbered = NumberedLevel(nameOrFile);
    return numbered.empty() ? "Levels/" + nameOrFile : numbered;
  }
  // A file inside the package becomes its path without extension, such as
  // Levels/Level_007_PlazaStatue; one outside begins with ".." and stays a file.
  const std::string packaged = fs::relative(nameOrFile, Assets::Root()).replace_extension();
  return packaged.starts_with("..") ? nameOrFile : packaged;
}

// Empty when it is there and its faults are told already.
std::string WhyNone(const std::string& nameOrFile) {
  if (fs::is_regular_file(nameOrFile) || Assets::Exists(nameOrFile)) return "";
  if (nameOrFile.ends_with(".json")) return "there is no file " + nameOrFile;
  const std::string path = nameOrFile.starts_with("Levels/") ? nameOrFile : "Levels/" + nameOrFile;
  return Assets::Exists(path) ? "" : Assets::WhyNone("level", path);
}

bool IsOfTheGame(const std::string& level) { return level.starts_with("Levels/") && !level.starts_with("Levels/Dev/"); }

std::string TextOf(const std::string& pathOrFile) {
  if (Assets::Exists(pathOrFile)) return Assets::Text(pathOrFile + ".json");
  std::ifstream file(pathOrFile);
  return {std::istreambuf_iterator<char>(file), {}};
}

// What a text and the templates that it begins with say of their Level. Whatever is wrong with them is told already.
JsonValue NamedFields(const std::string& level, std::set<std::string> outer = {}) {
  const JsonValue node = ParseJson(TextOf(level));
  JsonValue fields = JsonValue::object();
  // Each call has its own copy of outer, which holds just the templates around it: one that leads
  // back to itself adds nothing the second time, while two neighbours may still share a template.
  if (!node.is_object() || !outer.insert(level).second) return fields;
  // Later templates override earlier ones, and the node's own fields, added last, override them
  // all.
  if (node.contains("template"))
    for (const JsonValue& path : node["template"])  // one or several
      if (path.is_string()) fields.update(NamedFields(path, outer));
  if (!node.contains("Level")) return fields;
  const JsonValue& own = node["Level"].is_array() && !node["Level"].empty() ? node["Level"][0] : node["Level"];
  if (own.is_object()) fields.update(own);
  return fields;
}

// The level's own feature keys come to those of the table; "-Key" takes one out.
void BeginWith(const LevelTable& table, Level& level, const std::string& pathOrFile) {
  // Taken before the table is applied, which may overwrite them. The level's own JSON is then read
  // again on top, so that what it names wins over the table.
  const std::vector<std::string> ownKeys = level.levelFeatureKeys;
  table.ApplyAbParamsTo(level);
  const JsonValue own = NamedFields(pathOrFile);
  JsonReader reader(own, [](const std::string&, const std::string&) {});  // its faults are told already
  level.Type().visit(level, reader);
  level.levelFeatureKeys = table.levelFeatureKeys;
  // Table keys A and B with own keys "-A" and "C" give B and C. A key that both have is erased
  // before it is added, so it stands there once.
  for (const std::string& key : ownKeys) {
    const bool takeOut = key.starts_with('-');
    std::erase(level.levelFeatureKeys, takeOut ? key.substr(1) : key);
    if (!takeOut) level.levelFeatureKeys.push_back(key);
  }
}

// Two frames after its first: then all of it is there.
Routine CheckOnceItStands(GameManager& game) {
  while (!game.currentLevel) co_await NextFrame();
  for (int frame = 0; frame < 2; ++frame) co_await NextFrame();
  // The level may have gone during the two frames.
  if (game.currentLevel) LevelCheck::Tell(*game.currentLevel);
}

GameManager& StartGame(bool reportsEndings) {
  SceneObject* scene = Assets::Template("Scenes/Game");
  GameManager* manager = scene ? Instantiate(*scene).InChildren<GameManager>() : nullptr;
  if (!manager) throw std::runtime_error("the scene 'Scenes/Game' is missing or has no game manager");
  // Hears every level of the run, not just the first, and acts on completion alone.
  Level::StateChanged->Add([manager, reportsEndings](Level& level, Level::State state) {
    if (state != Level::State::Completed) return;
    if (reportsEndings)
      manager->Start(EndingReport::TellOf(&level));
    else
      App::GoalReached();
  });
  return *manager;
}
}  // namespace

void LevelRun::PlayGame() { StartGame(reportsEndings_); }

void LevelRun::PlayLevel(const std::string& nameOrFile) {
  const std::string found = FindLevel(nameOrFile);
  SceneObject* root = Assets::Exists(found)        ? Assets::Template(found)
                      : fs::is_regular_file(found) ? Assets::TemplateFromFile(found)
                                                   : nullptr;
  if (!root) throw std::runtime_error(WhyNone(nameOrFile));
  Level* level = root->Get<Level>();
  const bool isChecked = checksLevels_ && !found.starts_with("Levels/Dev/");
  if (!level) {
    if (isChecked) Log::Warning(fmt::format("{} has no Level at its top, so it is only shown", found));
    Instantiate(*root);
    return;
  }
  // The boot waits two frames before it starts the cycle, so what is set on the manager below is
  // there in time.
  GameManager& game = StartGame(reportsEndings_);
  game.onlyLevel = root;
  game.isTableForOnlyLevel = IsOfTheGame(found);
  if (isChecked) game.Start(CheckOnceItStands(game));
  const auto table = game.abLevelTables.empty() ? nullptr : game.abLevelTables.front();  // none: told already
  // Written into the template's Level, so that each attempt built from it begins with these
  // values.
  if (!game.isTableForOnlyLevel && table) BeginWith(*table, *level, found);
}

}  // namespace Doduva
