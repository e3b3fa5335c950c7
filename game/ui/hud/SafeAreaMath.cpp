/*
 * Converts the strips outside the safe area from pixels to canvas units. The versions without
 * parameters ask the device and pass its values to the others, which give 0 for an area that
 * IsUsable rejects.
 */
#include "game/ui/hud/SafeAreaMath.h"

#include <algorithm>

#include "engine/picture/Graphics.h"

namespace Doduva::UI {

using Engine::Rect;
using Engine::Vec2;

bool SafeAreaMath::IsUsable(Rect safeArea, Vec2 screen) {
  // Half a pixel of slack, so that a rounded size still fits.
  constexpr float Rounding = 0.5f;
  return screen.x > 0 && screen.y > 0 && safeArea.size.x > 0 && safeArea.size.y > 0 &&
         safeArea.size.x <= screen.x + Rounding && safeArea.size.y <= screen.y + Rounding;
}

float SafeAreaMath::BottomInsetCanvasPx(Rect safeArea, Vec2 screen) {
  // The check comes first and also rules out a division by zero. Heights are scaled by the width
  // too, since the canvas is fixed in width: 96 pixels on a screen 1440 wide are 72 units.
  return IsUsable(safeArea, screen) ? std::max(safeArea.min.y, 0.0f) * ReferenceWidth / screen.x : 0;
}

float SafeAreaMath::TopInsetCanvasPx(Rect safeArea, Vec2 screen) {
  return IsUsable(safeArea, screen) ? std::max(screen.y - safeArea.Max().y, 0.0f) * ReferenceWidth / screen.x : 0;
}

float SafeAreaMath::BottomInsetCanvasPx() {
  return BottomInsetCanvasPx(Engine::Graphics::SafeArea(), Engine::Graphics::ScreenSize());
}
float SafeAreaMath::TopInsetCanvasPx() {
  return TopInsetCanvasPx(Engine::Graphics::SafeArea(), Engine::Graphics::ScreenSize());
}

}  // namespace Doduva::UI
