// What the scene itself costs: a frame of a whole level, and making people.
#include <benchmark/benchmark.h>

#include "engine/core/Assets.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/core/World.h"

using namespace Engine;

namespace Engine {

// Not a Component itself, so a search for it has to go by interface instead of by a component's
// own class.
struct IGauge {
  virtual ~IGauge() = default;
};

// As much as a usual gimmick has.
class Part : public Component, public IGauge {
 public:
  float speed = 1, strength = 2, share = 0.5f;
  int count = 3;
  Vec3 offset{}, axis{0, 1, 0};
  std::string bone = "Left_Forearm_Twist";
  std::vector<float> weights{1, 2, 3};
  Ref<SceneObject> target;
  Ref<Part> partner;
  std::shared_ptr<Asset> nothing;
  // body is left out because OnCreate looks it up from the owner's place in the tree.
  FIELDS(speed, strength, share, count, offset, axis, bone, weights, target, partner)
  void OnCreate() override { body = Owner().InParents<Part>(); }
  // The angle comes from the absolute time, so nothing adds up from frame to frame, yet the
  // rotations along a chain keep changing.
  void OnFrame() override { Owner().SetLocalRotation(AngleAxis(speed * Time::Now(), axis)); }
  // The position is used for nothing else; DoNotOptimize keeps the compiler from dropping the
  // reading.
  void OnLateFrame() override { benchmark::DoNotOptimize(Owner().Position()); }
  void OnPhysicsStep() override { benchmark::DoNotOptimize(Owner().Get<IGauge>()); }
  Ref<Part> body;
};
COMPONENT(Part);

}  // namespace Engine

namespace {

// 60 objects in chains as deep as a skeleton's, 30 components.
SceneObject& MakePerson() {
  auto& person = *new SceneObject("Person");
  std::vector<SceneObject*> bones{&person};
  for (int i = 1; i < 60; ++i) {
    // Every tenth bone hangs from the person, the others from the bone before: 1 to 9 make one
    // chain, 10 to 19 the next, up to 50 to 59.
    auto* bone = new SceneObject("Bone" + std::to_string(i), bones[static_cast<std::size_t>(i % 10 == 0 ? 0 : i - 1)]);
    bone->SetLocalPosition({0, 0.1f, 0});
    bones.push_back(bone);
    // Only odd bones go on and get a Part, which makes 30 of 59.
    if (i % 2 == 0) continue;
    auto& part = bone->Add<Part>();
    part.target = &person;
    // Bone 1 got its Part in the first round, so this finds one for all later bones; the Part of
    // bone 1 is its own partner.
    part.partner = bones[1]->Get<Part>();
  }
  return person;
}

void InstantiatePerson(benchmark::State& state) {
  World::Reset();
  const auto& person = MakePerson();
  for (auto _ : state) {
    // Only the copying is timed. The copy is destroyed and a frame of no length run while the
    // clock stands, so that copies don't pile up from one iteration to the next.
    SceneObject& copy = Instantiate(person);
    state.PauseTiming();
    DestroyNow(&copy);
    World::Frame(0);
    state.ResumeTiming();
  }
  World::Reset();
}
BENCHMARK(InstantiatePerson)->Unit(benchmark::kMicrosecond);

void FrameOf500Objects(benchmark::State& state) {
  World::Reset();
  // Nine people of 60 objects are 540 objects with 270 components.
  for (int i = 0; i < 9; ++i) MakePerson();
  // One frame ahead of the timing, so that work done only in a first frame isn't counted.
  World::Frame(0.02f);
  for (auto _ : state) World::Frame(0.02f);
  World::Reset();
}
BENCHMARK(FrameOf500Objects)->Unit(benchmark::kMicrosecond);

void FindAmong500Objects(benchmark::State& state) {
  World::Reset();
  for (int i = 0; i < 9; ++i) MakePerson();
  // Kept outside the loop so that its memory can serve again in later rounds.
  std::vector<IGauge*> found;
  for (auto _ : state) {
    FindAll(found);
    benchmark::DoNotOptimize(found.data());
  }
  World::Reset();
}
BENCHMARK(FindAmong500Objects);

}  // namespace
