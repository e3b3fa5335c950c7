// How much of the screen notches, camera holes and gesture bars take away, in canvas units of a canvas 1080 wide.
#pragma once

#include "engine/base/Maths.h"

namespace Doduva::UI {

class SafeAreaMath {
 public:
  static constexpr float ReferenceWidth = 1080;

  // Pixels. A safe area that doesn't fit the screen isn't trusted: then there is nothing to avoid.
  static bool IsUsable(Engine::Rect safeArea, Engine::Vec2 screen);
  static float BottomInsetCanvasPx(Engine::Rect safeArea, Engine::Vec2 screen);
  static float TopInsetCanvasPx(Engine::Rect safeArea, Engine::Vec2 screen);
  static float BottomInsetCanvasPx();  // of this screen
  static float TopInsetCanvasPx();
};

}  // namespace Doduva::UI
