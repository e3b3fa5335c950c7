// Plays levels by their scripts and by random strokes, with plain bolas and all elements, and tells what can't be
// right: build/release/observe --level StreetParty --element Ice --seeds 3
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <map>
#include <stdexcept>
#include <thread>

#include "engine/app/CommandLine.h"
#include "engine/core/Assets.h"
#include "engine/core/Log.h"
#include "engine/services/Services.h"
#include "tools/observe/Play.h"

using namespace Engine;
namespace fs = std::filesystem;

namespace {

// Stands for no element: PlanRuns turns it into an empty string, which is what RunPlan asks for.
constexpr const char* Plain = "Plain";
constexpr const char* Elements[] = {Plain, "Electric", "Fire", "Magnet", "Water", "Wind", "Ice"};
// A run ends by itself after 25 s of game time at most, but a hanging one doesn't count frames any
// more. The alarm in Begin then kills the process, and EndOne tells SIGALRM apart from a crash.
constexpr unsigned LongestRun = 120;  // s of real time

struct Options {
  std::vector<std::string> levels, elements;
  int seed = 1, seeds = 1, jobs = static_cast<int>(std::thread::hardware_concurrency());
  std::string folder = "build/see/observe";
  bool scriptsOnly = false;
  AppOptions run;  // its script and pictures are those of every run
};

std::vector<std::string> FindLevels(const std::vector<std::string>& wanted) {
  std::vector<std::string> found;
  for (const std::string& name : wanted)
    if (fs::is_regular_file(name)) found.push_back(name);
  const bool isAll = wanted.empty();
  for (const auto& file : fs::directory_iterator(fs::path(Assets::Root()) / "Levels")) {
    const std::string name = file.path().stem();
    const auto isMeant = [&](const std::string& part) { return name.find(part) != std::string::npos; };
    if (name.starts_with("Level_") && (isAll || std::any_of(wanted.begin(), wanted.end(), isMeant)))
      found.push_back(name);
  }
  if (found.empty()) throw std::runtime_error("no level has such a name");
  // A directory is listed in no certain order; sorting gives the runs the same order each time.
  std::sort(found.begin(), found.end());
  return found;
}

// Plans up to two runs for each level, element and seed: one with random strokes and one with the
// level's own test script. So one level with all seven elements and 3 seeds makes 42 runs, and 21
// with scriptsOnly. A script given by hand replaces both with a single run, and a .json level is
// played with plain bolas only and has no test script.
std::vector<RunPlan> PlanRuns(const Options& options) {
  std::vector<RunPlan> runs;
  const fs::path scripts = fs::relative(fs::path(Assets::Root()).parent_path() / "tests/levels");
  for (const std::string& level : FindLevels(options.levels))
    for (const std::string& element : options.elements)
      for (int i = 0; i < options.seeds; ++i) {
        if (level.ends_with(".json") && element != Plain) continue;  // it says itself what is thrown
        RunPlan run;
        run.level = level;
        run.element = element == Plain ? "" : element;
        run.script = options.run.script;
        run.seed = static_cast<std::uint64_t>(options.seed + i);
        run.pictures = options.run.pictures;
        run.folder = options.folder;
        if (!options.scriptsOnly || !run.script.empty()) runs.push_back(run);
        if (!run.script.empty() || level.ends_with(".json")) continue;
        run.script = (scripts / (level + ".txt")).string();
        // Only with plain bolas is the test script held to end the level; with an element the same
        // touches may lead elsewhere.
        run.clears = element == Plain;
        runs.push_back(run);
      }
  return runs;
}

// The game's world is one a process, and ends with it.
pid_t Begin(const RunPlan& run) {
  const pid_t child = fork();
  if (child != 0) return child;
  alarm(LongestRun);
  Log::SetQuiet(true);
  const int findings = PlayObserved(run);
  // The child has to end here, or it would go on with its parent's loop and start runs itself. The
  // count is cut down to 0 or 1 because an exit status keeps only 8 bits, so 256 findings would
  // look like none. _Exit needn't flush what was printed, which is why Tell flushes each line.
  std::_Exit(findings > 0 ? 1 : 0);
}

// Waits until one of them is over; whether all was well in it.
bool EndOne(std::map<pid_t, const RunPlan*>& playing) {
  int status = 0;
  const auto ended = playing.extract(wait(&status));
  if (ended && WIFSIGNALED(status)) {
    const int signal = WTERMSIG(status);
    fmt::print("{:<15}{}: {}\n", signal == SIGALRM ? "never ends" : "crashes", ended.mapped()->Name(),
               ended.mapped()->Command());
    std::fflush(stdout);  // or the next process would say it again
  }
  // Zero only if the process ended by itself with code 0; a signal or a finding makes it something
  // else.
  return status == 0;
}

int Play(const Options& options) {
  if (!Files::CreateFolder(options.folder)) throw std::runtime_error("the folder can't be made: " + options.folder);
  const std::vector<RunPlan> runs = PlanRuns(options);
  std::map<pid_t, const RunPlan*> playing;
  int faulty = 0;
  for (const RunPlan& run : runs) {
    // A forked child starts with a copy of its parent's memory, so what is loaded here needn't be
    // loaded again in each run.
    if (!run.level.ends_with(".json")) Assets::Template("Levels/" + run.level);  // once for all of its runs
    // Makes room before the next start. With 0 jobs, which hardware_concurrency may return, the
    // runs go one after another: at the first there is no child to wait for, and EndOne returns
    // true at once.
    if (static_cast<int>(playing.size()) >= options.jobs) faulty += !EndOne(playing);
    playing[Begin(run)] = &run;
  }
  while (!playing.empty()) faulty += !EndOne(playing);
  fmt::print("{} runs, {} of them with something that can't be right\n", runs.size(), faulty);
  return faulty > 0 ? 1 : 0;
}

}  // namespace

int main(int count, char** words) {
  Options options;
  bool showHelp = false;
  std::vector<CommandOption> known{
      {"--level", "NAME or FILE.json", "a part of the name will do; may be given often; all unless given",
       [&](const std::string& name) { options.levels.push_back(name); }},
      {"--element", "NAME", "Plain, Electric, Fire, Magnet, Water, Wind or Ice; may be given often; all unless given",
       [&](const std::string& name) {
         if (std::find(std::begin(Elements), std::end(Elements), name) == std::end(Elements))
           throw std::runtime_error("there is no such element: " + name);
         options.elements.push_back(name);
       }},
      {"--seed", "N", "the first one, 1 unless given", CountInto(options.seed)},
      {"--seeds", "N", "how many, 1 unless given", CountInto(options.seeds)},
      {"--jobs", "N", "runs at the same time; as many as there are cores unless given", CountInto(options.jobs)},
      {"--scripts", "", "no random strokes", [&](const std::string&) { options.scriptsOnly = true; }},
      {"--folder", "PATH", "for what the commands need; build/see/observe unless given",
       [&](const std::string& path) { options.folder = path; }},
      {"--help", "", "this list", [&](const std::string&) { showHelp = true; }}};
  // These two are the ones that PlanRuns copies from options.run into each plan.
  for (const CommandOption& option : options.run.CommandLine())
    if (option.name == "--script" || option.name == "--picture") known.push_back(option);
  try {
    ReadCommandLine({words + 1, words + count}, known);
    // Filled in only after reading, as --element adds to the list; with all of them in it from the
    // start, naming one would leave the others in.
    if (options.elements.empty()) options.elements.assign(std::begin(Elements), std::end(Elements));
    // The process returns 0 if all was well, 1 if some run was faulty, and 2 if the runs couldn't
    // be made, as with an unknown element or level.
    if (!showHelp) return Play(options);
    fmt::print("{}", HelpFor(known));
    return 0;
  } catch (const std::exception& problem) {
    fmt::print(stderr, "{}\n", problem.what());
    return 2;
  }
}
