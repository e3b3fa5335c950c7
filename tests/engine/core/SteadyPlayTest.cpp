// Steady play takes nothing from the heap.
#include <cstdlib>
#include <new>

#include "engine/core/Tween.h"
#include "tests/engine/core/Telling.h"

namespace {
long taken = 0;
}
// Replaces the global operator for the whole program, so what strings, vectors and the engine take
// counts as well as plain new. The standard array form calls this one and is counted with it.
[[gnu::noinline]] void* operator new(std::size_t size) {
  ++taken;
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
[[gnu::noinline]] void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
  ++taken;
  return std::malloc(size);
}
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

using namespace Engine;

namespace {

struct Busy : Component {
  std::vector<Busy*> others;
  Event<int> event;
  int heard = 0;
  void Hear(int value) { heard += value; }
  Routine Work() {
    for (;;) {
      co_await NextFrame();
      event(1);
    }
  }
  void OnStart() override {
    event.Add(this, &Busy::Hear);
    Start(Work());
    Tween::Value(this, 0, 1, [](float) {}, {.loops = -1});
  }
  void OnPhysicsStep() override { Owner().SetPosition(Owner().Position() + Up); }
  void OnFrame() override {
    Owner().AllInChildren(others);
    // One object of the hundred searches the whole scene, which is enough to see whether FindAll
    // reuses the vector it is given.
    if (Owner().Name() == "0") FindAll(others);
  }
  // Switched twice, so every frame goes through disabling and enabling but ends as it began.
  void OnLateFrame() override { SetEnabled(!IsEnabled()), SetEnabled(!IsEnabled()); }
};

TEST(SteadyPlay, AllocatesNothing) {
  World::Reset();
  for (int i = 0; i < 100; ++i) (new SceneObject(std::to_string(i)))->Add<Busy>();
  // The first frames may allocate: OnStart adds the listener, routine and tween, and the vectors
  // grow to their size.
  for (int i = 0; i < 3; ++i) World::Frame(0.02f);
  const long before = taken;
  for (int i = 0; i < 10; ++i) World::Frame(0.03f);
  EXPECT_EQ(taken, before);
  World::Reset();
}

}  // namespace
