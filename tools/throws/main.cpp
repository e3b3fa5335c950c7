// Plays some hundred throws at people as chance places them, and tells whether ropes jump and the bound stay put:
// build/release/throws --count 300 --strips
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <thread>

#include "engine/app/CommandLine.h"
#include "engine/core/Log.h"
#include "engine/core/World.h"
#include "engine/picture/Graphics.h"
#include "engine/services/Services.h"
#include "tools/throws/Strip.h"
#include "tools/throws/Throw.h"

using namespace Engine;

namespace {

// The defaults when an option isn't given. Throw numbers run from first to first + count - 1, so
// --first 101 --count 3 plays 101, 102 and 103.
struct Options {
  int first = 1, count = 180, workers = static_cast<int>(std::thread::hardware_concurrency());
  bool strips = false, list = false;
  std::string folder = "build/see/throws";
};

// The game's world is one a process, so each worker is a process of its own.
void Work(const Options& options, int worker, std::span<Outcome> outcomes) {
  // OpenAL Soft reads this when it starts, so it has to be set before any sound is opened; the
  // null driver plays to no device.
  setenv("ALSOFT_DRIVERS", "null", 1);
  Log::SetQuiet(true);
  Graphics::SetScreenSize(Strip::Width, Strip::Height);
  Graphics::Open(true);
  // Each worker has a data folder of its own, since it empties it before every throw while the
  // others are still playing.
  const std::string saved = fmt::format("{}/saved-{}", options.folder, worker);
  // Workers take turns by index: of 8, worker 3 plays 3, 11, 19 and so on. No index falls to two
  // workers, so they write their outcomes without a lock.
  for (int i = worker; i < options.count; i += options.workers) {
    std::filesystem::remove_all(saved);  // every throw is somebody's first
    Files::CreateFolder(saved);
    Files::SetDataFolder(saved);
    Preferences::Reload();
    outcomes[static_cast<std::size_t>(i)] = PlayThrow(options.first + i, options.folder, options.strips);
  }
  World::Reset();
  Graphics::Close();
  std::filesystem::remove_all(saved);
}

// One figure of all throws, by size; it may not be larger than the limit.
struct Figure {
  const char* what;
  const char* unit;
  // A pointer to member, so that one loop in Tell can handle all figures; a new row in the table
  // is enough for a new float of Outcome.
  float Outcome::*value;
  float limit;
};
constexpr Figure Figures[] = {{"a weight's longest way in a frame from the hit on", "m", &Outcome::hitStep, 0.6f},
                              {"a weight's jump at the bind", "m", &Outcome::bindStep, 0.05f},
                              {"moved from 3 to 13 s after the bind", "m", &Outcome::moved, 1},
                              {"turned in that time", "degrees", &Outcome::turned, 180}};

// Prints the summary and returns whether all went well: no throw broke off, nobody bound stands
// again, and no figure is over its limit. A value equal to the limit still passes.
bool Tell(const Options& options, std::span<const Outcome> outcomes) {
  int bound = 0, standing = 0, people = 0, failed = 0;
  for (const Outcome& outcome : outcomes) {
    failed += !outcome.wasPlayed;
    // Counts throws that bound somebody, while people adds up how many they bound: outcomes with
    // 0, 2 and 1 bound give 2 throws and 3 people.
    bound += outcome.bound > 0;
    people += outcome.bound;
    standing += outcome.standing;
  }
  fmt::print("{} throws, {} of them bound {} people, {} of whom stand again\n", outcomes.size(), bound, people,
             standing);
  if (failed > 0) fmt::print("{} throws broke off\n", failed);
  bool isWell = failed == 0 && standing == 0;

  for (const Figure& figure : Figures) {
    std::vector<std::pair<float, int>> sorted;
    for (std::size_t i = 0; i < outcomes.size(); ++i)
      if (outcomes[i].bound > 0) sorted.emplace_back(outcomes[i].*figure.value, options.first + static_cast<int>(i));
    // Without a throw that bound somebody there is no median or maximum to read, and the figure
    // leaves the result as it is.
    if (sorted.empty()) continue;
    // Sorting through reverse iterators puts the largest first, so sorted[0] is the maximum and
    // the first tooMuch entries are just those over the limit.
    std::sort(sorted.rbegin(), sorted.rend());
    const auto tooMuch =
        std::count_if(sorted.begin(), sorted.end(), [&](const auto& value) { return value.first > figure.limit; });
    isWell = isWell && tooMuch == 0;
    fmt::print("{:<50} median {:.2f}, most {:.2f} {}; over {}: {}", figure.what, sorted[sorted.size() / 2].first,
               sorted[0].first, figure.unit, figure.limit, tooMuch);
    // Names the worst throws, eight at most, by the number that --first takes to play one again.
    for (std::size_t i = 0; i < std::min<std::size_t>(static_cast<std::size_t>(tooMuch), 8); ++i)
      fmt::print("{}{}", i == 0 ? " (" : " ", sorted[i].second);
    fmt::print("{}\n", tooMuch > 8 ? " …)" : tooMuch > 0 ? ")" : "");
  }
  return isWell;
}

void List(const Options& options, std::span<const Outcome> outcomes) {
  for (std::size_t i = 0; i < outcomes.size(); ++i) {
    const Outcome& outcome = outcomes[i];
    // Posture and slant serve as indices, so the name tables must keep the order of their enums.
    fmt::print("{:03} {:6}{:8}", options.first + static_cast<int>(i), PostureNames[static_cast<int>(outcome.posture)],
               SlantNames[static_cast<int>(outcome.slant)]);
    if (outcome.bound == 0)
      fmt::print("{}\n", outcome.wasPlayed ? "nobody bound" : "broke off");
    else
      fmt::print("{} bound, hit {:.2f}, bind {:.2f}, moved {:.2f} m, turned {:.0f}°{}\n", outcome.bound,
                 outcome.hitStep, outcome.bindStep, outcome.moved, outcome.turned,
                 outcome.standing > 0 ? ", stands" : "");
  }
}

int Play(const Options& options) {
  if (!Files::CreateFolder(options.folder)) throw std::runtime_error("the folder can't be made: " + options.folder);
  const std::size_t count = static_cast<std::size_t>(options.count);
  // Shared memory, mapped before the first fork, lets the parent see what the workers write.
  // Outcome must therefore hold no pointers to a worker's own memory.
  void* shared = mmap(nullptr, count * sizeof(Outcome), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
  if (shared == MAP_FAILED) throw std::runtime_error("no memory");
  const std::span outcomes(static_cast<Outcome*>(shared), count);
  std::uninitialized_fill(outcomes.begin(), outcomes.end(), Outcome());
  for (int worker = 0; worker < options.workers; ++worker) {
    // The parent gets the child's id and goes on to the next worker; the child gets 0 and plays
    // its share.
    if (fork() != 0) continue;
    Work(options, worker, outcomes);
    // Ends the child here, or it would go on with the loop and fork workers itself. _Exit also
    // skips exit handlers and static destructors copied from the parent.
    std::_Exit(0);
  }
  // wait gives -1 once no child is left; only then are the outcomes complete enough to read.
  while (wait(nullptr) > 0) {
  }
  if (options.list) List(options, outcomes);
  // The exit code is 0 if all is well and 1 if not; main returns 2 for an exception.
  return Tell(options, outcomes) ? 0 : 1;
}

}  // namespace

int main(int count, char** words) {
  Options options;
  bool showHelp = false;
  // The lambdas hold references to options and showHelp, so both must outlive this list.
  const std::vector<CommandOption> known{
      {"--count", "N", "throws, 180 unless given", CountInto(options.count)},
      {"--first", "N", "number of the first; each number is a throw of its own", CountInto(options.first)},
      {"--workers", "N", "played at the same time", CountInto(options.workers)},
      {"--list", "", "a line for each throw", [&](const std::string&) { options.list = true; }},
      {"--strips", "",
       "a strip of pictures for each throw: five frames from the hit on, two at the bind, one 5 s later",
       [&](const std::string&) { options.strips = true; }},
      {"--folder", "PATH", "for levels, touches and strips; build/see/throws unless given",
       [&](const std::string& path) { options.folder = path; }},
      {"--help", "", "this list", [&](const std::string&) { showHelp = true; }}};
  try {
    ReadCommandLine({words + 1, words + count}, known);
    if (!showHelp) return Play(options);
    fmt::print("{}", HelpFor(known));
    return 0;
  } catch (const std::exception& problem) {
    fmt::print(stderr, "{}\n", problem.what());
    return 2;
  }
}
