#include "tools/observe/Play.h"

#include <filesystem>
#include <fstream>
#include <optional>

#include "engine/core/SceneObject.h"
#include "game/flow/LevelRun.h"
#include "game/levels/Level.h"
#include "tools/observe/Observer.h"
#include "tools/observe/Strokes.h"

using namespace Engine;
namespace fs = std::filesystem;

namespace {

constexpr int Width = 405, Height = 720;
constexpr float Longest = 25, AfterClear = 1.5f;  // s

void Write(const std::string& file, const std::string& text) { std::ofstream(file) << text; }

std::string LevelWith(const std::string& element, const std::string& level) {
  return fmt::format(R"({{ "name": "{0}", "template": "Levels/{0}", "ElementSampler": {{ "elements": ["Elements/{1}"] }} }})"
                     "\n",
                     level, element);
}

}  // namespace

int PlayObserved(const RunPlan& plan, const std::string& folder) {
  const std::string levelName = fs::path(plan.level).stem();
  const std::string name = fmt::format("{}/{}-{}-{}{}", folder, levelName, plan.element.empty() ? "Plain" : plan.element,
                                       plan.seed, plan.script.empty() ? "-drawn" : "");
  const std::string level = plan.element.empty() ? plan.level : name + ".json";
  if (!plan.element.empty()) Write(level, LevelWith(plan.element, plan.level));
  const std::string script = plan.script.empty() ? name + ".txt" : plan.script;

  int findings = 0;
  Observer observer([&](const Finding& finding) {
    ++findings;
    const std::string line = fmt::format(
        "{:<15} {} {} seed {}, {:.2f} s: {} ({}) at {:.2f} {:.2f}: ./play --offscreen --size {}x{} --level {} --seed {} "
        "--script {} --picture {:.2f}:{}.png\n",
        finding.rule, levelName, plan.element.empty() ? "Plain" : plan.element, plan.seed, finding.time, finding.who,
        finding.held, finding.at.x, finding.at.y, Width, Height, level, plan.seed, script, finding.time, name);
    std::fwrite(line.data(), 1, line.size(), stdout);
    std::fflush(stdout);
  });

  AppOptions options;
  options.offscreen = true;
  options.width = Width;
  options.height = Height;
  options.seed = plan.seed;
  options.seconds = Longest;
  options.script = plan.script;
  options.pictures = plan.pictures;
  std::optional<Strokes> strokes;
  if (plan.script.empty()) strokes.emplace(plan.seed);
  double clearAt = Infinity;
  options.afterFrame = [&](double time) {
    constexpr double frame = 1.0 / 60;
    observer.Look(static_cast<float>(time - frame));  // the second of the frame that is seen now
    if (strokes) strokes->Feed(time);
    const auto* played = FindFirst<Doduva::Level>();
    if (clearAt == Infinity && played && !played->IsPlaying()) clearAt = time;
    return time < clearAt + AfterClear;
  };
  const int status = App::Run(options, [&] { Doduva::LevelRun::PlayLevel(level); });
  if (status == 2) ++findings;
  if (strokes) Write(script, strokes->Text());
  if (findings > 0) return findings;
  if (strokes) fs::remove(script);
  if (!plan.element.empty()) fs::remove(level);
  return 0;
}
