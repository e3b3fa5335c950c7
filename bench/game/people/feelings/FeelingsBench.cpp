// What it costs that a crowd of thirty feels something: the others should take at most a tenth longer than the first.
// Single runs differ by more than that is about, so compare the medians of
//   bench_game_people --benchmark_filter=Crowd --benchmark_repetitions=12 --benchmark_enable_random_interleaving
#include <benchmark/benchmark.h>

#include "engine/picture/Camera.h"
#include "game/levels/InLevel.h"
#include "game/levels/Level.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/feelings/EmotionBehaviourKind.h"
#include "game/people/feelings/EmotionPerceptionHub.h"
#include "tests/game/people/body/Stage.h"

namespace Doduva::Emotion {
namespace {

enum class Crowds { Calm, Feeling, FeelingAndFleeing };

// Every second they see another of them bound.
void Crowd(benchmark::State& state, Crowds kind) {
  const ActiveRagdoll::Stage stage;
  auto& level = (new SceneObject("Level"))->Add<Level>();
  level.emotionReactionsEnabled = kind != Crowds::Calm;
  if (kind == Crowds::Feeling) level.disabledEmotionBehaviours = {EmotionBehaviourKind::All};
  for (int i = 0; i < 30; ++i) {
    const Vec3 place = Vec3(i % 6, 0, i / 6) * 1.2f;
    Instantiate(*Assets::Template("People/Man"), place, Quat(), &level.Owner());
  }
  const auto people = InLevel::People(level);
  auto& viewer = *new SceneObject("Camera");
  viewer.SetPose({3, 2, -8}, Quat());
  viewer.Add<Camera>();
  ActiveRagdoll::Stage::Pass(1);
  std::size_t frame = 0;
  for (auto _ : state) {
    if (++frame % 60 == 0) EmotionPerceptionHub::NotifyAllyBound(*people[frame / 60 % people.size()]);
    World::Frame(1 / 60.0f);
  }
}
BENCHMARK_CAPTURE(Crowd, WithoutFeelings, Crowds::Calm)->Iterations(2000)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Crowd, WithFeelings, Crowds::Feeling)->Iterations(2000)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Crowd, WhoFleeAndCower, Crowds::FeelingAndFleeing)->Iterations(2000)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Doduva::Emotion
