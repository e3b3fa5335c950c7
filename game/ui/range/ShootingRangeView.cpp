#include "game/ui/range/ShootingRangeView.h"

#include "engine/canvas/Canvas.h"
#include "game/ui/hud/SpecialBolaHud.h"

namespace Doduva {

COMPONENT(ShootingRangeView);

void ShootingRangeView::OnCreate() {
  auto& view = *Owner().Get<LevelCameraOverride>();
  const auto* hud = FindFirst<UI::SpecialBolaHud>();
  const float feet = (hud ? hud->ShopTop01() : 0.5f) + room;  // share of the screen's height
  const float above = std::atan((2 * feet - 1) * LevelCameraOverride::TanHalfFov(view.fovDeg));  // the middle
  view.pitchDeg = (std::atan(view.cameraPosition.y / targetDistance) + above) * RadToDeg;
}

}  // namespace Doduva
