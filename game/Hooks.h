// What subsystems that are still to be built will do for the others. Until then a hook does nothing and answers with
// the default of its result; tests put something in for the length of a run. Whoever builds such a subsystem calls it
// where its hook is called now, and takes the hook out.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>

#include "engine/base/Maths.h"
#include "engine/core/PerRun.h"
#include "game/Names.h"

namespace Engine {
class Component;
class SceneObject;
}  // namespace Engine
namespace Doduva {
class Level;
}  // namespace Doduva
namespace Doduva::Bola {
class BolaConfig;
class BolaElementDefinition;
class RagdollBindable;
enum class BolaElementKind : int;
}  // namespace Doduva::Bola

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
  using Config = Bola::BolaConfig;
  using Element = Bola::BolaElementDefinition;

  static Hooks& Get() {
    static PerRun<Hooks> hooks;
    return *hooks;
  }

  // ---- game/enemies: what levels change about people by feature key. Each sees every person as it starts, in this
  // order.
  using Feature = Hook<void(Bola::RagdollBindable& person)>;
  Feature bodyBigHead, enemyCandyPalette, dogParkPoliceLaunch, poolSwimmerUprightAxis, fallReact, soccerHeadIdle,
      keeperKo, boxingCrowdThrash, officeBindJump, mouthFit;
  Hook<bool(const SceneObject& person)> hasJustScreamed;  // while falling
};

}  // namespace Doduva
