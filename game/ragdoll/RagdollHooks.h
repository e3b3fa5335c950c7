// What other subsystems do about people and what they wear on their heads. Whoever does it puts itself in once, when the
// program loads; what nobody does stays undone.
//
//   static const bool hooked = [] { return RagdollHooks::Get().lightElementEffect = &ElementFxLighting::Apply, true; }();
#pragma once

#include <functional>
#include <memory>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Engine {
class Component;
class SceneObject;
}  // namespace Engine
namespace Doduva::Bola {
class BolaElementDefinition;
}

namespace Doduva::ActiveRagdoll {

struct RagdollHooks {
  // ---- game/elements
  // Lit by an event of the level, not by a shot; once the fire is out the person is out of play.
  std::function<void(Component& person, const std::shared_ptr<Bola::BolaElementDefinition>& element, Vec3 point)> setOnFire;
  std::function<void(SceneObject& effect)> lightElementEffect;  // as bright as the level wants it

  static RagdollHooks& Get();

  template <class... Wanted, class... Given>
  static void Tell(const std::function<void(Wanted...)>& hook, Given&&... given) {
    if (hook) hook(std::forward<Given>(given)...);
  }
};

}  // namespace Doduva::ActiveRagdoll
