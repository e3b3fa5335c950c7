/*
 * Runs a frame as a fixed order of turns. Frame moves the clock on, then calls the registered
 * Systems and the Scheduler's callbacks, with as many physics steps in between as the time allows.
 * System turns go through Guarded, so one that throws is logged and the others still get theirs.
 * Work from other threads enters through OnMainThread, into a locked list that the next frame
 * empties.
 */
#include "engine/core/World.h"

#include <algorithm>
#include <mutex>
#include <thread>

#include "engine/core/Ids.h"
#include "engine/core/Log.h"
#include "engine/core/LogLines.h"
#include "engine/core/PerRun.h"
#include "engine/core/RoutineTasks.h"
#include "engine/core/Scheduler.h"
#include "engine/core/Time.h"
#include "engine/core/TweenList.h"

namespace Engine {

using Callback = ComponentType::Callback;

namespace {
struct Registered {
  int order;
  System* system;
};
std::vector<Registered>& Systems() {
  // Made at first use and never destroyed: static Systems in other files may enter before this
  // file's statics are ready and leave after those are gone.
  static auto& systems = *new std::vector<Registered>;
  return systems;
}

template <class... Args>
void ForSystems(void (System::*turn)(Args...), Args... args) {
  for (const Registered& one : Systems()) World::Guarded(nullptr, [&] { (one.system->*turn)(args...); });
}

std::mutex actionLock;
std::vector<std::function<void()>> actions;
const std::thread::id mainThread = std::this_thread::get_id();

void RunActions() {
  // The list is swapped out so that the lock isn't held while actions run. An action may then call
  // OnMainThread itself without a deadlock; what it adds waits for the next frame.
  std::vector<std::function<void()>> due;
  {
    const std::lock_guard guard(actionLock);
    due.swap(actions);
  }
  for (const auto& action : due) World::Guarded(nullptr, action);
}

bool inFrame = false, firstSceneSeen = false;

void Step(Clock& clock) {
  // Keeps the length this step began with, so a callback that calls SetStep changes neither
  // Time::Delta nor the simulated time until the next step.
  const float seconds = clock.runningStep = clock.step;
  clock.stepNow += seconds;
  clock.inStep = true;
  ForSystems(&System::OnBeforeStep);
  Scheduler::StartNew();
  Scheduler::Run(Callback::PhysicsStep);
  ForSystems(&System::OnAnimateStep, seconds);
  ForSystems(&System::OnSimulate, seconds);
  clock.inStep = false;
}
}  // namespace

System::System(int order) {
  auto& systems = Systems();
  const auto later = [](int order, const Registered& other) { return order < other.order; };
  // Inserted behind those of equal order, which therefore take their turns as they were
  // constructed.
  systems.insert(std::upper_bound(systems.begin(), systems.end(), order, later), {order, this});
}
System::~System() {
  std::erase_if(Systems(), [&](const Registered& one) { return one.system == this; });
}

void World::Frame(float realSeconds) {
  if (inFrame) return Log::Error("a frame can't run within a frame");
  Clock& clock = TheClock();
  ++clock.frame;
  clock.realDelta = realSeconds > 0 ? realSeconds : 0;
  clock.real += clock.realDelta;
  // Scaled first, then cut: 0.08 s at scale 2 gives 0.1 s, not 0.16. The cut also bounds the work
  // after a long stall, to about five steps of 0.02 s.
  clock.delta = std::min(clock.realDelta * clock.scale, Time::LongestFrame());
  inFrame = true;

  ForSystems(&System::OnBeginFrame);
  RunActions();
  LogLines::Deliver();
  if (!firstSceneSeen && !Roots().empty()) {
    firstSceneSeen = true;
    AfterFirstScene::RunAll();
  }

  // The frame's time begins after its steps, so that no clock ever runs back.
  const double now = clock.now + clock.delta;
  // With steps of 0.02 s, stepNow 1.00 and now 1.05, two steps run and stepNow ends at 1.04; the
  // share shown is then 0.5. The slack lets a step run that misses now by rounding alone, which
  // can put stepNow just past now, hence the clamp on the share.
  constexpr double rounding = 1e-6;
  while (clock.delta > 0 && clock.stepNow + clock.step <= now + rounding) Step(clock);
  clock.now = now;
  ForSystems(&System::OnShowPoses, Clamp01(static_cast<float>((now - clock.stepNow) / clock.step)));
  ForSystems(&System::OnPointer);
  Scheduler::StartNew();
  Scheduler::Run(Callback::Frame);

  RoutineTasks::Resume();
  TweenList::Move();
  // A second time, for what the frame callbacks, routines and tweens have made since the first.
  Scheduler::StartNew();
  ForSystems(&System::OnAnimate, clock.delta);
  Scheduler::Run(Callback::LateFrame);
  ForSystems(&System::OnAfterLate, clock.delta);

  Scheduler::EndDue();
  Scheduler::Bury();
  inFrame = false;
}

void World::ChangePlaces() { ForSystems(&System::OnChangePlaces); }

void World::Reset() {
  if (inFrame) return Log::Error("the world can't be reset within a frame");
  Scheduler::Reset();
  TweenList::Clear();
  LogLines::Reset();
  PerRunBase::ResetAll();
  ForSystems(&System::OnReset);
  Ids::Restart();
  firstSceneSeen = false;
  // Actions still waiting belong to the old run and are dropped.
  const std::lock_guard guard(actionLock);
  actions.clear();
}

const std::vector<SceneObject*>& World::Roots() { return Scheduler::Roots(); }

void World::Gui() { Scheduler::Run(Callback::Gui); }
void World::Pause(bool paused) { Scheduler::Run(Callback::Pause, paused); }
void World::Focus(bool focused) { Scheduler::Run(Callback::Focus, focused); }

void World::OnMainThread(std::function<void()> action) {
  const std::lock_guard guard(actionLock);
  actions.push_back(std::move(action));
}
bool World::IsMainThread() { return std::this_thread::get_id() == mainThread; }

void World::TellFailure(const Object* context) {
  try {
    // Raises the exception being handled once more, to sort it by type. Call this only from within
    // a catch block, as Guarded does: with nothing being handled, a bare throw ends the program.
    throw;
  } catch (const std::exception& exception) {
    Log::Exception(exception, context);
  } catch (...) {
    Log::Error("something that is no exception was thrown", context);
  }
}

}  // namespace Engine
