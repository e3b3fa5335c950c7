// Twelve people whose mouths are kept in front of what they wear for heads, while all of them talk.
#include <benchmark/benchmark.h>

#include "engine/core/Assets.h"
#include "engine/core/Log.h"
#include "engine/core/World.h"
#include "engine/picture/Renderer.h"
#include "game/levels/Level.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/face/Face.h"
#include "game/people/face/lips/MouthFit.h"

using namespace Doduva;

namespace {

void TwelveMouths(benchmark::State& state) {
  World::Reset();
  Log::SetQuiet(true);
  auto& level = (new SceneObject("Level"))->Add<Level>();
  level.levelFeatureKeys = {"MouthFitA"};
  std::vector<SceneObject*> people;
  for (int i = 0; i < 12; ++i)
    people.push_back(&Instantiate(*Assets::Template(i % 2 ? "People/Man" : "People/FoodHead"), Vec3(i, 0, 0), Quat(),
                                  &level.Owner()));
  for (int i = 0; i < 20; ++i) World::Frame(0.02f);

  float open = 0, push = 0;
  for (auto _ : state) {
    // Climbs to 100, falls to 0 and climbs again, so each pass finds the mouths at another opening
    // than the pass before.
    open = open < 100 ? open + 1 : 0;
    for (const SceneObject* person : people) {
      person->InChildren<Face>()->Mouth()->SetBlendWeight(0, open);
      // Called directly and not through World::Frame, so the time covers the fitting and leaves
      // out the rest of a frame.
      person->Get<MouthFit>()->OnLateFrame();
      push = std::max(push, person->Get<MouthFit>()->CurrentPush());
    }
  }
  constexpr double frame = 1.0 / 60;  // s
  const auto busyShare = benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert;
  // Inverted, the rate becomes the seconds of one pass divided by the length of a frame: 100 µs a
  // pass give 0.0001 / (1 / 60) = 0.006.
  state.counters["share_of_frame"] = benchmark::Counter(frame, busyShare);
  state.counters["push"] = push;
  World::Reset();
}
BENCHMARK(TwelveMouths);

}  // namespace
