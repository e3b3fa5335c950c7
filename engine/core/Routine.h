// Long sequences, written down from top to bottom. A coroutine that the scene resumes:
//
//   Routine Gate::Open() {
//     co_await Seconds(0.5f);
//     while (!IsUp()) { Lift(Time::Delta()); co_await NextFrame(); }
//     co_await bell->Ring();  // another routine: goes on when that one has ended, failed or been stopped
//   }
//   ...
//   Start(Open());
//
// It ends with the deactivation or destruction of what started it, and with the object whose member function it is.
// A routine's parameters must be values or live as long as it does; a lambda that is a routine must
// not capture (its captures die with the lambda, not with the routine).
#pragma once

#include <concepts>
#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

#include "engine/core/Object.h"

namespace Engine {

namespace RoutineDetail {
struct Task;  // one running chain of routines
struct Wait {
  enum class Kind { Frame, GameSeconds, RealSeconds, Condition } kind = Kind::Frame;
  float seconds = 0;
  std::function<bool()> condition;  // true: go on
  std::exception_ptr failure;       // thrown by the condition
};
}  // namespace RoutineDetail

class [[nodiscard]] Routine {
 public:
  struct promise_type;
  using Coroutine = std::coroutine_handle<promise_type>;

  struct promise_type {
    RoutineDetail::Task* task = nullptr;
    Coroutine caller;         // the routine that waits for this one,
    Routine* held = nullptr;  // and where it holds it
    std::exception_ptr exception;
    Ref<Object> self;  // whose member function it is: it ends with that object

    promise_type() = default;
    // The first parameter of a member function is its object; GCC 12 wraps its type in two references.
    // clang-format off
    template <class Self, class... Rest>
      requires std::convertible_to<std::remove_reference_t<std::remove_reference_t<Self>>*, const Object*>
    explicit promise_type(Self&& object, Rest&&...) : self(const_cast<Object*>(static_cast<const Object*>(&object))) {}
    // clang-format on

    Routine get_return_object() { return Routine(Coroutine::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { exception = std::current_exception(); }

    struct WaitAwaiter {
      RoutineDetail::Wait wait;
      bool await_ready() { return wait.condition && wait.condition(); }
      void await_suspend(Coroutine waiting);
      void await_resume() const {
        if (wait.failure) std::rethrow_exception(wait.failure);
      }
    };
    WaitAwaiter await_transform(RoutineDetail::Wait wait) { return {std::move(wait)}; }

    struct ChildAwaiter;
    ChildAwaiter await_transform(Routine child);
  };

  Routine() = default;
  Routine(Routine&& other) noexcept : coroutine_(std::exchange(other.coroutine_, nullptr)) {}
  Routine& operator=(Routine&& other) noexcept {
    std::swap(coroutine_, other.coroutine_);
    return *this;
  }
  ~Routine() {
    if (coroutine_) coroutine_.destroy();
  }

 private:
  friend class Component;
  friend struct RoutineDetail::Task;
  explicit Routine(Coroutine coroutine) : coroutine_(coroutine) {}
  Coroutine coroutine_;
};

struct Routine::promise_type::ChildAwaiter {
  Routine child;
  bool await_ready() const noexcept { return !child.coroutine_; }
  void await_suspend(Coroutine waiting);  // the child runs at once up to its first wait
  void await_resume() const noexcept {}   // a failed child was logged; the waiting one goes on
};
inline Routine::promise_type::ChildAwaiter Routine::promise_type::await_transform(Routine child) {
  return {std::move(child)};
}

// A started routine, to ask after it or to stop it. Stopping an ended one does nothing.
class RoutineHandle {
 public:
  RoutineHandle() = default;
  bool IsRunning() const;
  void Stop();

 private:
  friend class Component;
  std::weak_ptr<RoutineDetail::Task> task_;
};

inline RoutineDetail::Wait NextFrame() { return {}; }
inline RoutineDetail::Wait Seconds(float seconds) { return {RoutineDetail::Wait::Kind::GameSeconds, seconds, {}, {}}; }
inline RoutineDetail::Wait RealSeconds(float seconds) {
  return {RoutineDetail::Wait::Kind::RealSeconds, seconds, {}, {}};
}
inline RoutineDetail::Wait Until(std::function<bool()> condition) {  // asked at once, then every frame
  return {RoutineDetail::Wait::Kind::Condition, 0, std::move(condition), {}};
}
// Until a routine started elsewhere has ended, failed or been stopped.
inline RoutineDetail::Wait Ended(RoutineHandle handle) {
  return Until([handle = std::move(handle)] { return !handle.IsRunning(); });
}

}  // namespace Engine
