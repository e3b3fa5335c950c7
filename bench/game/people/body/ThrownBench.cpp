// Thirty people thrown over at once, from the throw until the last of them lies: what a frame of it costs. To hold two
// builds against each other, run them in turns:
//   for i in 1 2 3 4 5; do before/bench_game_people --benchmark_filter=Thrown; after/…; done
#include <ctime>

#include <benchmark/benchmark.h>

#include "engine/base/Random.h"
#include "game/levels/InLevel.h"
#include "game/levels/Level.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "tests/game/people/body/Stage.h"

namespace Doduva::ActiveRagdoll {
namespace {

double ThreadMilliseconds() {  // whatever else the machine does
  std::timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
}

struct SimulationTimer {
  struct Turn final : System {
    double& milliseconds;
    double sign;
    Turn(int order, double sign, double& milliseconds) : System(order), milliseconds(milliseconds), sign(sign) {}
    void OnSimulate(float) override { milliseconds += sign * ThreadMilliseconds(); }
  };
  double milliseconds = 0;
  Turn first{-100000, -1, milliseconds}, last{100000, 1, milliseconds};
};

void ThirtyThrownOver(benchmark::State& state) {
  constexpr float Seconds = 4;
  SimulationTimer simulation;
  double milliseconds = 0, simulated = 0;
  int frames = 0;
  for (auto _ : state) {
    const Stage stage;
    auto& level = (new SceneObject("Level"))->Add<Level>();
    for (int i = 0; i < 30; ++i)
      Instantiate(*Assets::Template("People/Man"), Vec3(i % 6, 0, i / 6) * 1.2f, Quat(), &level.Owner());
    Stage::Pass(0.5f);
    for (const auto& person : InLevel::People(level))
      GimmickRagdoll::Launch(person.get(),
                             {Random::Range(-2.0f, 2.0f), Random::Range(2.0f, 5.0f), Random::Range(3.0f, 7.0f)},
                             Random::Range(90.0f, 360.0f));
    simulation.milliseconds = 0;
    const double start = ThreadMilliseconds();
    for (float time = 0; time < Seconds; time += Stage::Step, ++frames) World::Frame(Stage::Step);
    milliseconds += ThreadMilliseconds() - start;
    simulated += simulation.milliseconds;
  }
  state.counters["frame_ms"] = milliseconds / frames;
  state.counters["physics_ms"] = simulated / frames;
}
BENCHMARK(ThirtyThrownOver)->Iterations(3)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Doduva::ActiveRagdoll
