// What throws add to a frame of the running game: three bolas in the air among ten people, and ropes that are worn.
#include <chrono>
#include <cmath>

#include <benchmark/benchmark.h>

#include "engine/core/Assets.h"
#include "engine/core/Log.h"
#include "engine/core/World.h"
#include "engine/physics/Collider.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/BolaLauncher.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/bola/TautCoil.h"

using namespace Doduva;

namespace {

constexpr float Step = 0.02f;

using Clock = std::chrono::steady_clock;
double Seconds(Clock::time_point start) { return std::chrono::duration<double>(Clock::now() - start).count(); }

void ThreeBolasAmongTenPeople(benchmark::State& state) {
  World::Reset();
  Log::SetQuiet(true);
  Graphics::SetScreenSize(1080, 1920);
  (new SceneObject("Camera"))->Add<Camera>().Owner().SetPosition({0, 2, -7});
  auto& floor = *new SceneObject("Floor");
  // The box is 1 high with its middle at −0.5, so its top lies at 0, the height at which the
  // people are placed.
  floor.SetPosition({0, -0.5f, 0});
  floor.Add<BoxCollider>().SetSize({60, 1, 60});

  std::vector<Ref<Bola::IBindable>> people;
  for (int i = 0; i < 10; ++i)
    people.push_back(&Instantiate(*Assets::Template("People/Man"), Vec3(i % 5 - 2, 0, i / 5 * 2), Quat())
                          .GetOrAdd<Bola::RagdollBindable>());
  auto& launcher = (new SceneObject("Launcher"))->Add<Bola::BolaLauncher>();
  launcher.config = std::make_shared<Bola::BolaConfig>();
  launcher.SetTargets(people);

  constexpr int Frames = 1000;
  // These frames are left out of the mean, so what the scene does only at its beginning doesn't
  // count. The next thousand give the frame without bolas.
  for (int i = 0; i < Frames; ++i) World::Frame(Step);
  const auto start = Clock::now();
  for (int i = 0; i < Frames; ++i) World::Frame(Step);
  const double without = Seconds(start) / Frames;

  const Vec2 overTheirHeads[] = {{300, 1700}, {800, 1700}};
  double with = 0;
  for (auto _ : state) {
    while (launcher.CountLiveBolas() < 3) launcher.Launch(overTheirHeads);
    // The clock starts after missing bolas have been replaced, so the time holds the frame but not
    // the calls that launch them.
    const auto frame = Clock::now();
    World::Frame(Step);
    const double seconds = Seconds(frame);
    state.SetIterationTime(seconds);
    with += seconds / static_cast<double>(state.max_iterations);
  }
  // The difference of two means: 0.5 ms with bolas and 0.3 ms without give 0.0002 * 60 = 0.012 of
  // a frame. Noise can make it negative when the two are close.
  state.counters["share_of_frame"] = (with - without) * 60;  // frames a second
  World::Reset();
}
BENCHMARK(ThreeBolasAmongTenPeople)->UseManualTime()->Unit(benchmark::kMicrosecond);

// Forty ropes of three turns each that are drawn in on who wears them, as in every frame after a bind.
void FortyWornRopes(benchmark::State& state) {
  World::Reset();
  Log::SetQuiet(true);
  struct Worn {
    std::vector<Ref<Bola::RagdollBindable>> who;
    std::vector<Vec3> coil;
    Bola::TautCoil taut;
  };
  std::vector<Worn> ropes(40);
  for (std::size_t i = 0; i < ropes.size(); ++i) {
    // Eight to a row, in whole-number division: rope 10 goes to x = 4, z = 2.
    const Vec3 place(static_cast<float>(i % 8) * 2, 0, static_cast<float>(i / 8) * 2);
    auto& person = Instantiate(*Assets::Template("People/Man"), place, Quat()).GetOrAdd<Bola::RagdollBindable>();
    ropes[i].who = {&person};
    for (int k = 0; k < 120; ++k) {
      // A step is 9°, so forty points make one turn and 120 make three, while the height climbs
      // from 0.9 to 1.019.
      const float angle = static_cast<float>(k) * (6 * Pi / 120);
      ropes[i].coil.push_back(
          place + Vec3(0.3f * std::cos(angle), 0.9f + 0.001f * static_cast<float>(k), 0.3f * std::sin(angle)));
    }
  }
  const auto draw = [&] {
    for (Worn& rope : ropes) {
      // Each call starts from the same coil, whatever DrawOnto does to its argument. The copy
      // counts in the time.
      std::vector<Vec3> coil = rope.coil;
      rope.taut.DrawOnto(rope.who, coil, 1);
    }
  };
  for (std::size_t i = 0; i <= ropes.size(); ++i) World::Frame(Step), draw();  // until all are measured
  // No frame runs in between, so this times the drawing alone.
  for (auto _ : state) draw();
  World::Reset();
}
BENCHMARK(FortyWornRopes)->Unit(benchmark::kMillisecond);

}  // namespace
