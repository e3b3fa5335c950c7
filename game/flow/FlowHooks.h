// What other subsystems do at the boot and for every level. Whoever does it puts itself in once, when the program
// loads; what nobody does stays undone.
//
//   static const bool hooked = [] { return FlowHooks::Get().applyBootSwitches = &RenderBudget::ApplyBootSwitches, true; }();
#pragma once

#include <functional>

#include "game/Names.h"
#include "game/elements/BolaElementKind.h"

namespace Doduva {

class Level;

struct FlowHooks {
  std::function<void()> applyBootSwitches;             // game/presentation: the render budget
  std::function<void()> restoreSettings;               // game/presentation: and back, at the end of the program
  std::function<void(Level&)> applyLevelEnvironment;   // game/presentation: sky, fog and light
  std::function<Bola::BolaElementKind()> armedElement; // game/ui: of the next throws
  std::function<bool()> debugUnlimitedAmmo;            // game/ui: the developers' switch
  std::function<void(bool)> setDebugUnlimitedAmmo;

  static FlowHooks& Get();
};

}  // namespace Doduva
