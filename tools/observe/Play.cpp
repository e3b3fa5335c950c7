/*
 * Plays one planned run of a level under an Observer and prints each unexpected finding with a
 * command that plays the run again. PlayObserved first writes a level file if an element is
 * chosen, then runs the app with a callback after each frame that feeds the observer and, if no
 * script is given, random strokes. Warnings from the log count as findings, too. The files made
 * for the run are removed if it ends without any finding.
 */
#include "tools/observe/Play.h"

#include <filesystem>
#include <fstream>
#include <optional>

#include "engine/core/Assets.h"
#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"
#include "game/flow/LevelRun.h"
#include "game/levels/Level.h"
#include "tools/observe/Expected.h"
#include "tools/observe/Observer.h"
#include "tools/observe/Strokes.h"

using namespace Engine;
namespace fs = std::filesystem;

namespace {

constexpr int Width = 405, Height = 720;
constexpr float Longest = 25, AfterClear = 1.5f;  // s
constexpr double FrameSeconds = 1.0 / 60;

// By the level's own name, which isn't always its file's: some people and rides go by it.
std::string LevelWith(const std::string& element, const std::string& level) {
  return fmt::format(
      "{{ \"name\": \"{}\", \"template\": \"Levels/{}\", \"ElementSampler\": {{ \"elements\": [\"Elements/{}\"] }} "
      "}}\n",
      Assets::Template("Levels/" + level)->Name(), level, element);
}

void Tell(const Finding& finding, const RunPlan& plan) {
  const std::string line = fmt::format("{:<15}{}, {:.2f} s: {}{} at {:.2f} {:.2f}: {} --picture {:.2f}:{}.png\n",
                                       finding.rule, plan.Name(), finding.time, finding.who, finding.held, finding.at.x,
                                       finding.at.y, plan.Command(), finding.time, plan.FileName());
  std::fwrite(line.data(), 1, line.size(), stdout);
  std::fflush(stdout);  // at once, for others write there, too
}

}  // namespace

std::string RunPlan::Name() const {
  return fmt::format("{} {} seed {}", fs::path(level).stem().string(), element.empty() ? "Plain" : element, seed);
}

std::string RunPlan::Command() const {
  return fmt::format("./play --offscreen --size {}x{} --level {} --seed {} --script {}", Width, Height, LevelFile(),
                     seed, ScriptFile());
}

std::string RunPlan::FileName() const {
  // A drawn run and a scripted one of the same level, element and seed can play at the same time,
  // and both name their level file after this; without "-drawn" they would write and remove the
  // same one.
  return fmt::format("{}/{}-{}-{}{}", folder, fs::path(level).stem().string(), element.empty() ? "Plain" : element,
                     seed, script.empty() ? "-drawn" : "");
}

std::string RunPlan::LevelFile() const { return element.empty() ? level : FileName() + ".json"; }
std::string RunPlan::ScriptFile() const { return script.empty() ? FileName() + ".txt" : script; }

int PlayObserved(const RunPlan& plan) {
  // The temporary stream closes at the end of this statement, so the file is written out before
  // the game reads it.
  if (!plan.element.empty()) std::ofstream(plan.LevelFile()) << LevelWith(plan.element, plan.level);
  int findings = 0;
  const auto report = [&](const Finding& finding) {
    if (IsExpected(finding.rule, plan.level, finding.who)) return;
    ++findings;
    Tell(finding, plan);
  };
  Observer observer(report);
  std::optional<Strokes> strokes;
  // Only without a script: Strokes opens ScriptFile() for writing, and with a script that would be
  // the given file itself, which it would empty.
  if (plan.script.empty()) strokes.emplace(plan.seed, plan.ScriptFile());

  AppOptions options;
  options.offscreen = true;
  options.width = Width;
  options.height = Height;
  options.seed = plan.seed;
  options.seconds = Longest;
  options.script = plan.script;
  options.pictures = plan.pictures;
  double now = 0, end = Infinity;
  options.afterFrame = [&](double time) {
    now = time;
    observer.Look(static_cast<float>(time - FrameSeconds));  // the second at which a picture shows this frame
    if (strokes) strokes->Feed(time);
    const auto* level = FindFirst<Doduva::Level>();
    // Set once, at the first frame in which the level no longer plays: if that is at 10 s, the run
    // goes on to 11.5 s. An end that is still Infinity after the run means that this didn't
    // happen.
    if (end == Infinity && level && !level->IsPlaying()) end = time + AfterClear;
    return time < end;
  };
  const auto start = [&] {
    // Listens before the level is loaded, so warnings from loading count as well.
    Log::Listen([&](const Log::Line& line) {
      const std::string text = line.text.substr(0, line.text.find('\n'));
      if (line.level != Log::Level::Info) report({"warning", text, static_cast<float>(now), {}, ""});
    });
    Doduva::LevelRun::PlayLevel(plan.LevelFile());
  };
  if (App::Run(options, start) == 2) return 1;  // it has told why

  if (plan.clears && end == Infinity) report({"not cleared", "its script", static_cast<float>(now), {}, ""});
  if (findings == 0 && strokes) fs::remove(plan.ScriptFile());
  if (findings == 0 && !plan.element.empty()) fs::remove(plan.LevelFile());
  return findings;
}
