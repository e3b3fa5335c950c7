#include "game/ui/range/ShootingRangeView.h"

#include "engine/canvas/Canvas.h"
#include "game/ui/hud/SpecialBolaHud.h"

namespace Doduva {

COMPONENT(ShootingRangeView);

void ShootingRangeView::OnCreate() {
  auto& view = *Owner().Get<LevelCameraOverride>();
  const auto* hud = FindFirst<UI::SpecialBolaHud>();
  const float feet = (hud ? hud->ShopTop01() : 0.5f) + room;                          // share of the screen's height
  constexpr float Person = 2.1f;                                                      // m, with hat
  const float halfHeight = Person / (2 * targetDistance * std::max(1 - feet, 0.1f));  // of the picture, at a metre
  view.fovDeg = std::max(view.fovDeg, 2 * std::atan(halfHeight) * RadToDeg);
  const float above = std::atan((2 * feet - 1) * LevelCameraOverride::TanHalfFov(view.fovDeg));  // the middle
  view.pitchDeg = (std::atan(view.cameraPosition.y / targetDistance) + above) * RadToDeg;
}

}  // namespace Doduva
