// What bolas in the air cost among ten people: whole physics steps with none and with three of them.
#include <benchmark/benchmark.h>

#include "engine/core/Assets.h"
#include "engine/core/Log.h"
#include "engine/core/World.h"
#include "engine/physics/Collider.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "game/binding/RagdollBindable.h"
#include "game/bola/BolaConfig.h"
#include "game/bola/BolaLauncher.h"
#include "game/bola/BolaView.h"

using namespace Doduva;

namespace {

constexpr float Step = 0.02f;

void BolasInTheAir(benchmark::State& state) {
  // With 0 the loop below throws nothing, which gives the cost of the people alone.
  const int bolas = static_cast<int>(state.range(0));
  World::Reset();
  Log::SetQuiet(true);
  Assets::SetRoot(DODUVA_ASSETS);
  Graphics::SetScreenSize(1080, 1920);
  (new SceneObject("Camera"))->Add<Camera>().Owner().SetPosition({0, 2, -7});
  auto& floor = *new SceneObject("Floor");
  floor.SetPosition({0, -0.5f, 0});
  floor.Add<BoxCollider>().SetSize({60, 1, 60});

  std::vector<Ref<Bola::IBindable>> people;
  // Two rows of five, two apart: the eighth, i = 7, stands at x 0, z 2.
  for (int i = 0; i < 10; ++i)
    people.push_back(&Instantiate(*Assets::Template("People/Man"), Vec3(i % 5 - 2, 0, i / 5 * 2), Quat()).GetOrAdd<Bola::RagdollBindable>());
  auto& launcher = (new SceneObject("Launcher"))->Add<Bola::BolaLauncher>();
  launcher.config = std::make_shared<Bola::BolaConfig>();
  // Config and targets are in place before the first frame, which runs untimed.
  launcher.SetTargets(people);
  World::Frame(Step);

  const Vec2 overTheirHeads[] = {{300, 1700}, {800, 1700}};
  for (auto _ : state) {
    // Bolas that have ended are replaced while the clock stands, so throwing isn't counted. The
    // inner loop ends only because a Launch raises the count; a launch that is refused each time
    // would keep it going forever.
    if (launcher.CountLiveBolas() < bolas) {
      state.PauseTiming();
      while (launcher.CountLiveBolas() < bolas) launcher.Launch(overTheirHeads);
      state.ResumeTiming();
    }
    // One iteration is one frame of 0.02 s, with at least the wanted number of bolas alive at its
    // start.
    World::Frame(Step);
  }
  World::Reset();
}
BENCHMARK(BolasInTheAir)->Arg(0)->Arg(3)->Unit(benchmark::kMicrosecond);

}  // namespace
