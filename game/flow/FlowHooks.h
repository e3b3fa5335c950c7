// What other subsystems do at the boot and for every level. Whoever does it puts itself in once, when the program
// loads; what nobody does stays undone.
//
//   static const bool hooked = [] { return FlowHooks::Get().applyBootSwitches = &RenderBudget::ApplyBootSwitches, true; }();
#pragma once

#include <functional>
#include <utility>

#include "engine/base/Maths.h"
#include "game/Names.h"
#include "game/elements/BolaElementKind.h"

namespace Engine {
class SceneObject;
}

namespace Doduva {

class Level;

struct FlowHooks {
  std::function<void()> applyBootSwitches;             // game/presentation: the render budget
  std::function<void()> restoreSettings;               // game/presentation: and back, at the end of the program
  std::function<void(Level&)> applyLevelEnvironment;   // game/presentation: sky, fog and light
  std::function<Bola::BolaElementKind()> armedElement; // game/ui: of the next throws
  std::function<bool()> debugUnlimitedAmmo;            // game/ui: the developers' switch
  std::function<void(bool)> setDebugUnlimitedAmmo;

  // What gimmicks do to people
  std::function<void(SceneObject& person)> showTerrifiedFace;               // game/faces
  std::function<void(SceneObject& person, bool hold)> holdFeelings;         // game/faces: nothing they feel moves them
  std::function<void(SceneObject& person, Vec3 velocity)> personKnocked;    // game/enemies: how it sounds
  std::function<bool(const SceneObject& person)> hasJustScreamed;           // game/enemies: while falling
  std::function<void(SceneObject& body)> bodyWoken;                         // game/elements: metal follows magnets again

  static FlowHooks& Get();

  template <class... Wanted, class... Given>
  static void Tell(const std::function<void(Wanted...)>& hook, Given&&... given) {
    if (hook) hook(std::forward<Given>(given)...);
  }
};

}  // namespace Doduva
