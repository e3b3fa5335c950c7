#include "tools/observe/Play.h"

#include <filesystem>
#include <fstream>
#include <optional>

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

void Write(const std::string& file, const std::string& text) { std::ofstream(file) << text; }

std::string LevelWith(const std::string& element, const std::string& level) {
  return fmt::format(
      "{{ \"name\": \"{0}\", \"template\": \"Levels/{0}\", \"ElementSampler\": {{ \"elements\": [\"Elements/{1}\"] }} "
      "}}\n",
      level, element);
}

// What the command line of a run names.
struct RunFiles {
  RunFiles(const RunPlan& plan, const std::string& folder)
      : name(fmt::format("{}/{}-{}-{}{}", folder, fs::path(plan.level).stem().string(),
                         plan.element.empty() ? "Plain" : plan.element, plan.seed,
                         plan.script.empty() ? "-drawn" : "")),
        level(plan.element.empty() ? plan.level : name + ".json"),
        script(plan.script.empty() ? name + ".txt" : plan.script) {}
  std::string name, level, script;
};

void Tell(const Finding& finding, const RunPlan& plan, const RunFiles& files) {
  const std::string line = fmt::format(
      "{:<15}{}, {:.2f} s: {}{} at {:.2f} {:.2f}: ./play --offscreen --size {}x{} --level {} --seed {} --script {} "
      "--picture {:.2f}:{}.png\n",
      finding.rule, plan.Name(), finding.time, finding.who, finding.held, finding.at.x, finding.at.y, Width, Height,
      files.level, plan.seed, files.script, finding.time, files.name);
  std::fwrite(line.data(), 1, line.size(), stdout);
  std::fflush(stdout);  // at once, for others write there, too
}

}  // namespace

std::string RunPlan::Name() const {
  return fmt::format("{} {} seed {}", fs::path(level).stem().string(), element.empty() ? "Plain" : element, seed);
}

int PlayObserved(const RunPlan& plan, const std::string& folder) {
  const RunFiles files(plan, folder);
  if (!plan.element.empty()) Write(files.level, LevelWith(plan.element, plan.level));
  int findings = 0;
  const auto report = [&](const Finding& finding) {
    if (IsExpected(finding.rule, plan.level, finding.who)) return;
    ++findings;
    Tell(finding, plan, files);
  };
  Observer observer(report);
  std::optional<Strokes> strokes;
  if (plan.script.empty()) strokes.emplace(plan.seed);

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
    if (end == Infinity && level && !level->IsPlaying()) end = time + AfterClear;
    return time < end;
  };
  const auto start = [&] {
    Log::Listen([&](const Log::Line& line) {
      const std::string text = line.text.substr(0, line.text.find('\n'));
      if (line.level != Log::Level::Info) report({"warning", text, static_cast<float>(now), {}, ""});
    });
    Doduva::LevelRun::PlayLevel(files.level);
  };
  if (App::Run(options, start) == 2) return 1;  // it has told why

  if (plan.clears && end == Infinity) report({"not cleared", "its script", static_cast<float>(now), {}, ""});
  if (strokes) Write(files.script, strokes->Text());
  if (findings > 0) return findings;
  if (strokes) fs::remove(files.script);
  if (!plan.element.empty()) fs::remove(files.level);
  return 0;
}
