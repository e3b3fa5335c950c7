// Statics that hold scene things: reset when the program starts and between tests.
//
//   static PerRun<std::vector<Ref<WaterBody>>> bodies;
//   bodies->push_back(this);
#pragma once

#include <functional>
#include <type_traits>
#include <utility>

namespace Engine {

class PerRunBase {
 public:
  PerRunBase();
  virtual ~PerRunBase();
  PerRunBase(const PerRunBase&) = delete;
  PerRunBase& operator=(const PerRunBase&) = delete;
  static void ResetAll();

 protected:
  virtual void Reset() = 0;
};

template <class T>
class PerRun : public PerRunBase {
 public:
  PerRun() = default;
  explicit PerRun(T initial) : initial_(initial), value_(std::move(initial)) {}
  T& operator*() { return value_; }
  T* operator->() { return &value_; }
  const T& operator*() const { return value_; }
  const T* operator->() const { return &value_; }

 private:
  void Reset() override {
    if constexpr (std::is_copy_assignable_v<T>)
      value_ = initial_;
    else
      value_ = T();
  }
  T initial_{};
  T value_{};
};

// Runs once in every run, in the first frame that finds an object in the scene and before any OnStart:
//   static const AfterFirstScene install([] { ... });
class AfterFirstScene {
 public:
  explicit AfterFirstScene(std::function<void()> action);
  static void RunAll();
};

}  // namespace Engine
