/*
 * Times World::Frame for 30 and for 100 animated skeletons. A clip is written as JSON text, both
 * states of a controller read it, and all Animators share that controller. Building and one first
 * frame come before the timed loop, and World::Reset clears the global world on both sides.
 */
#include <benchmark/benchmark.h>

#include "engine/animation/Animator.h"
#include "engine/core/World.h"

namespace Engine {
namespace {

// People of 20 bones who walk and are on the way into another walk: two clips each.
void PeopleWalk(benchmark::State& state) {
  World::Reset();
  std::string bones;
  // The comma goes before each bone but the first, which keeps the joined text valid JSON.
  for (int bone = 0; bone < 20; ++bone)
    bones += fmt::format(R"({}"Bone{}": [[0, 0,0,30], [0.3, 5,0,-20], [0.6, 0,10,0]])", bone ? "," : "", bone);
  auto controller = std::make_shared<AnimatorController>();
  for (const char* name : {"Walk", "Run"}) {
    auto clip = std::make_shared<Clip>();
    clip->Read("{ \"bones\": {" + bones + "} }");
    controller->states.push_back({.name = name, .clip = clip});
  }
  // A transition of 1e9 s can't end during the run, so the timed frames stay in the blend of both
  // clips.
  controller->states[0].transitions = {{.to = "Run", .seconds = 1e9f}};

  for (int person = 0; person < state.range(0); ++person) {
    SceneObject& root = *new SceneObject("Person");
    SceneObject* parent = &root;
    // Bones 0 to 3 hang in a chain, then bone 4 starts again at the root: five chains of four.
    for (int bone = 0; bone < 20; ++bone) {
      SceneObject* made = new SceneObject(fmt::format("Bone{}", bone), parent);
      if (bone % 4 != 3)
        parent = made;  // a trunk with limbs
      else
        parent = &root;
    }
    root.Add<Animator>().SetController(controller);
  }
  World::Frame(0.016f);
  for (auto _ : state) World::Frame(0.016f);
  World::Reset();
}
BENCHMARK(PeopleWalk)->Arg(30)->Arg(100)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Engine
