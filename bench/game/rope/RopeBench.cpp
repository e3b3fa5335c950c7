// What a thrown rope costs in one physics step, with the points and the targets of an ordinary level.
#include <benchmark/benchmark.h>

#include <memory>

#include "game/rope/BolaSimulation.h"

using namespace Engine;
using namespace Doduva::Bola::Sim;

namespace {

constexpr float Dt = 0.02f;

// Thrown at a person five metres off, among twenty more whom it misses.
std::unique_ptr<BolaSimulation> Throw() {
  constexpr float Cord = 2.8f;
  std::vector<Vec3> points(33);
  for (int i = 0; i < 33; ++i) points[i] = Right * (Cord * (static_cast<float>(i) / 32.0f - 0.5f));
  auto bola = std::make_unique<BolaSimulation>(BolaSimParams{}, points, Cord, Forward, Up, 1.0f);
  bola->RegisterTarget({{0, -0.9f, 5}, Up, 0.25f, 1.8f}, 0, false, true);
  for (int i = 1; i <= 20; ++i)
    bola->RegisterTarget({{static_cast<float>(i) + 3, -0.9f, 5}, Up, 0.25f, 1.8f}, i, false, true);
  return bola;
}

// One step after another as long as the rope does the same thing, then once more with a new rope.
void Steps(benchmark::State& state, BolaState doing) {
  std::unique_ptr<BolaSimulation> bola;
  for (auto _ : state) {
    if (!bola || bola->State() != doing) {
      state.PauseTiming();
      bola = Throw();
      while (bola->State() != doing) bola->Step(Dt);
      state.ResumeTiming();
    }
    bola->Step(Dt);
  }
}

void FlyingRope(benchmark::State& state) { Steps(state, BolaState::Flight); }
void WrappingRope(benchmark::State& state) { Steps(state, BolaState::Wrapping); }
void SettlingRope(benchmark::State& state) { Steps(state, BolaState::Settle); }

BENCHMARK(FlyingRope);
BENCHMARK(WrappingRope);
BENCHMARK(SettlingRope);

}  // namespace
