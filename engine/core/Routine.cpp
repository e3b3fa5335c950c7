/*
 * Runs chains of coroutines. Component::Start wraps a routine in a Task and runs it at once up to
 * its first wait; after that RoutineTasks::Resume continues the tasks whose wait is over. A
 * co_await that suspends returns control to Task::Run, once its awaiter has noted in the task what
 * it waits for or which child is now the innermost. A waiting coroutine holds its child, so
 * letting go of the root frees the whole chain.
 */
#include "engine/core/Routine.h"

#include <algorithm>
#include <vector>

#include "engine/core/Log.h"
#include "engine/core/RoutineTasks.h"
#include "engine/core/Scheduler.h"
#include "engine/core/World.h"

namespace Engine {

using Coroutine = Routine::Coroutine;

namespace RoutineDetail {

// A started routine with those that it waits for in turn. Only the innermost one waits for something else.
struct Task : std::enable_shared_from_this<Task> {
  Ref<Component> owner;
  int order = 0;
  Routine root;
  Coroutine current;     // the innermost
  Wait* wait = nullptr;  // what it waits for; null: its turn
  double due = 0;        // s
  long frame = 0;        // in which the wait began
  bool busy = false;     // it is running now, or its condition is: its memory must stay
  bool ended = false;

  static std::shared_ptr<Task> Make(Component& owner, Routine routine) {
    auto task = std::make_shared<Task>();
    task->owner = &owner;
    task->order = owner.Type().order;
    task->root = std::move(routine);
    task->current = task->root.coroutine_;
    task->current.promise().task = task.get();
    return task;
  }

  void End() {
    ended = true;
    // Moved out first, so root is already empty while the coroutines' locals are destroyed, and a
    // destructor that ends this task again finds nothing to free. A busy task is only marked;
    // Continue calls End again afterwards.
    if (!busy) Routine gone = std::move(root);
  }

  void Begin(const Wait& begun) {
    const Clock& clock = TheClock();
    frame = clock.frame;
    due = (begun.kind == Wait::Kind::RealSeconds ? clock.real : clock.Now()) + begun.seconds;
  }

  // Runs on as far as it gets if its wait is over.
  void Continue() {
    if (ended || busy || owner.IsAside()) return;
    // Keeps the task alive if the routine has it dropped from the lists, as StopAll does.
    const auto self = shared_from_this();
    Prune();
    if (ended) return;
    busy = true;
    if (IsWaitOver()) Run();
    busy = false;
    if (ended) End();
  }

  // Ends those whose object is gone; the one that waited for them goes on.
  void Prune() {
    if (ended || busy) return;
    Coroutine gone;
    // Goes from the innermost outwards without stopping at the first hit, so gone is the outermost
    // one whose object is gone; freeing it frees those inside it. An Id of 0 means that the
    // routine is bound to no object.
    for (Coroutine at = current; at; at = at.promise().caller)
      if (const auto& self = at.promise().self; self.Id() != 0 && !self) gone = at;
    if (!gone) return;
    const Coroutine caller = gone.promise().caller;
    if (!caller) return End();
    // Destroyed only at the end of the scope, when current and wait no longer point into its
    // memory.
    Routine child = std::move(*gone.promise().held);
    current = caller;
    wait = nullptr;
  }

 private:
  bool IsWaitOver() {
    if (!wait) return true;
    const Clock& clock = TheClock();
    // No wait ends in the frame in which it began, so Seconds(0) goes on in the next one.
    // Seconds(0.5) begun at 10 is due at 10.5 and already over at 10.499995.
    if (clock.frame == frame) return false;
    constexpr double rounding = 1e-5;  // frames add up to a little less than the wait
    switch (wait->kind) {
      case Wait::Kind::Frame:
        return true;
      case Wait::Kind::GameSeconds:
        return !(clock.Now() + rounding < due);
      case Wait::Kind::RealSeconds:
        return !(clock.real + rounding < due);
      case Wait::Kind::Condition:
        break;
    }
    try {
      return wait->condition();
    } catch (...) {
      // Kept for await_resume, which throws it inside the routine, where the routine can catch it.
      wait->failure = std::current_exception();
      return true;
    }
  }

  void Run() {
    while (!ended) {
      // The awaiter it points to dies as soon as the routine goes on.
      wait = nullptr;
      const Coroutine running = current;
      running.resume();
      if (current != running) continue;  // a child begins
      if (!running.done()) return;       // it waits
      // A failure ends only the routine that threw. It is reported here, and the caller, if there
      // is one, is resumed as after a normal end.
      if (running.promise().exception)
        World::Guarded(owner.get(), [&] { std::rethrow_exception(running.promise().exception); });
      current = running.promise().caller;
      if (!current) ended = true;
    }
  }
};

}  // namespace RoutineDetail

using RoutineDetail::Task;

void Routine::promise_type::WaitAwaiter::await_suspend(Coroutine waiting) {
  Task& task = *waiting.promise().task;
  task.wait = &wait;
  task.Begin(wait);
}

void Routine::promise_type::ChildAwaiter::await_suspend(Coroutine waiting) {
  auto& promise = child.coroutine_.promise();
  promise.task = waiting.promise().task;
  promise.caller = waiting;
  // The child lies in the awaiter, in the caller's coroutine memory, so this address holds while
  // the caller waits. Prune uses it to free the child alone.
  promise.held = &child;
  promise.task->current = child.coroutine_;
}

bool RoutineHandle::IsRunning() const {
  const auto task = task_.lock();
  return task && !task->ended;
}

void RoutineHandle::Stop() {
  if (const auto task = task_.lock()) task->End();
}

// ---- The list ------------------------------------------------------------------------------------

namespace {
using Tasks = std::vector<std::shared_ptr<Task>>;
Tasks& Waiting() {  // by order, then by start
  static Tasks& tasks = *new Tasks;
  return tasks;
}
Tasks& Started() {  // since they were last resumed
  static Tasks& tasks = *new Tasks;
  return tasks;
}
template <class Action>
void ForEach(Action action) {
  // By index, since an action may destroy locals whose destructors start routines, and that lets
  // Started() grow.
  for (Tasks* tasks : {&Waiting(), &Started()})
    for (std::size_t i = 0; i < tasks->size(); ++i) action(*(*tasks)[i]);
}
}  // namespace

void RoutineTasks::Resume() {
  Tasks &tasks = Waiting(), &started = Started();
  std::erase_if(tasks, [](const auto& task) { return task->ended; });
  for (auto& task : started)
    if (!task->ended) {
      // upper_bound puts a task behind those of equal order: a new 0 among 0, 0, 5 becomes the
      // third.
      const auto later = [](int order, const auto& other) { return order < other->order; };
      tasks.insert(std::upper_bound(tasks.begin(), tasks.end(), task->order, later), std::move(task));
    }
  started.clear();
  // Routines started meanwhile go to Started(), so this list does not grow under the loop.
  for (const auto& task : tasks) task->Continue();
}

void RoutineTasks::Prune() {
  ForEach([](Task& task) { task.Prune(); });
}

void RoutineTasks::Stop(const Component& component) {
  ForEach([id = component.Id()](Task& task) {
    if (task.owner.Id() == id) task.End();
  });
}

void RoutineTasks::Postpone(double seconds, double realSeconds) {
  ForEach([&](Task& task) {
    if (!task.owner.IsAside() || !task.wait) return;
    task.due += task.wait->kind == RoutineDetail::Wait::Kind::RealSeconds ? realSeconds : seconds;
  });
}

void RoutineTasks::StopAll() {
  ForEach([](Task& task) { task.End(); });
  Waiting().clear();
  Started().clear();
}

// ---- Components start them -------------------------------------------------------------------------

RoutineHandle Component::Start(Routine routine) {
  if (ended_) return {};
  if (!owner_->IsActiveInScene()) {
    Log::Warning("a routine can't start on an inactive object", this);
    return {};
  }
  hasRoutines_ = true;
  const auto task = Task::Make(*this, std::move(routine));
  // Listed before it runs, so that a stop from within its first stretch finds it. It may have
  // ended by the time Start returns; the handle then says that it is not running.
  Started().push_back(task);
  task->Continue();
  RoutineHandle handle;
  handle.task_ = task;
  return handle;
}

void Component::StopAll() {
  RoutineTasks::Stop(*this);
  hasRoutines_ = false;
}

namespace {
// Both parameters are values, so they live in the coroutine until the action has run.
Routine Delayed(float seconds, std::function<void()> action) {
  co_await Seconds(seconds);
  action();
}
}  // namespace

RoutineHandle Component::After(float seconds, std::function<void()> action) {
  return Start(Delayed(seconds, std::move(action)));
}

}  // namespace Engine
