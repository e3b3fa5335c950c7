// What subsystems that are still to be built will do for the others. Until then a hook does nothing and answers with
// the default of its result; tests put something in for the length of a run. Whoever builds such a subsystem calls it
// where its hook is called now, and takes the hook out.
#pragma once

#include <functional>
#include <type_traits>
#include <utility>

#include "engine/core/PerRun.h"
#include "game/Names.h"

namespace Engine {
class SceneObject;
}  // namespace Engine
namespace Doduva {

template <class Signature>
class Hook;

template <class Result, class... Given>
class Hook<Result(Given...)> {
 public:
  template <class Action>
  Hook& operator=(Action action) {
    action_ = std::move(action);
    return *this;
  }
  explicit operator bool() const { return action_ != nullptr; }
  Result operator()(Given... given) const {
    if (action_) return action_(std::forward<Given>(given)...);
    if constexpr (!std::is_void_v<Result>) return {};
  }

 private:
  std::function<Result(Given...)> action_;
};

struct Hooks {
  static Hooks& Get() {
    static PerRun<Hooks> hooks;
    return *hooks;
  }

  Hook<bool(const SceneObject& person)> hasJustScreamed;  // while falling
};

}  // namespace Doduva
