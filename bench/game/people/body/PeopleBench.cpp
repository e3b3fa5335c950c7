// What the people of a level cost before it begins.
#include <benchmark/benchmark.h>

#include "engine/core/Assets.h"
#include "engine/core/SceneObject.h"
#include "engine/core/World.h"

namespace Doduva::ActiveRagdoll {
namespace {

using namespace Engine;

constexpr const char* Street[] = {"Man",     "Woman",     "Jogger", "OfficeMan", "Businesswoman",
                                  "Builder", "Policeman", "Chef",   "Student",   "Granny"};

// Ten different people, read and shaped for the first time.
void ReadTenPeople(benchmark::State& state) {
  for (auto _ : state) {
    World::Reset();
    Assets::Clear();
    for (const char* name : Street) benchmark::DoNotOptimize(Assets::Template(std::string("People/") + name));
  }
}
BENCHMARK(ReadTenPeople)->Unit(benchmark::kMillisecond);

void PlaceAPerson(benchmark::State& state) {
  World::Reset();
  const Ref<SceneObject> stored = Assets::Template("People/Builder");
  Instantiate(*stored);
  World::Frame(0.02f);
  for (auto _ : state) {
    Ref<SceneObject> person = &Instantiate(*stored);
    World::Frame(0.02f);  // its first one
    state.PauseTiming();
    DestroyNow(person.get());
    state.ResumeTiming();
  }
}
BENCHMARK(PlaceAPerson)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Doduva::ActiveRagdoll
