// What it costs twenty walkers to go round ten others whom a rope holds: "share" is the part of a step of the whole
// crowd that it takes. A few hundredths are fine.
#include <chrono>

#include <benchmark/benchmark.h>

#include "game/levels/InLevel.h"
#include "game/levels/Level.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/people/moves/WayRound.h"
#include "tests/game/people/body/Stage.h"

namespace Doduva::ActiveRagdoll {
namespace {

void GoRoundTheBound(benchmark::State& state) {
  using Clock = std::chrono::steady_clock;
  const Stage stage;
  auto& level = (new SceneObject("Level"))->Add<Level>();
  for (int i = 0; i < 30; ++i)
    Instantiate(*Assets::Template("People/Man"), Vec3(i % 6, 0, i / 6) * 1.5f, Quat(), &level.Owner());
  Stage::Pass(1);
  std::vector<const RagdollWalker*> walkers;
  const auto people = InLevel::People(level);
  for (std::size_t i = 0; i < people.size(); ++i)
    if (i % 3 == 0)
      people[i]->OnBindStarted({0, 0.5f, 0.2f}, {0, 0, -6});
    else
      walkers.push_back(&people[i]->Owner().GetOrAdd<RagdollWalker>());

  std::vector<WayRound> ways(walkers.size());
  Clock::duration whole{}, finding{};
  for (auto _ : state) {
    const auto start = Clock::now();
    World::Frame(Stage::Step);
    const auto between = Clock::now();
    for (std::size_t i = 0; i < ways.size(); ++i)
      benchmark::DoNotOptimize(ways[i].Find(*walkers[i], walkers[i]->Owner().Position(), Forward));
    whole += between - start;
    finding += Clock::now() - between;
  }
  state.counters["share"] = static_cast<double>(finding.count()) / static_cast<double>(whole.count());
}
BENCHMARK(GoRoundTheBound)->Iterations(1000)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Doduva::ActiveRagdoll
