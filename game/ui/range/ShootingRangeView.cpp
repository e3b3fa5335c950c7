#include "game/ui/range/ShootingRangeView.h"

#include "engine/canvas/Canvas.h"
#include "engine/picture/Camera.h"
#include "game/ui/hud/SpecialBolaHud.h"

namespace Doduva {

COMPONENT(ShootingRangeView);

void ShootingRangeView::OnCreate() {
  auto& view = *Owner().Get<LevelCameraOverride>();
  const auto* hud = FindFirst<UI::SpecialBolaHud>();
  const Rect free = hud ? hud->RangeRoom01() : Rect{{0, 0.5f}, {1, 0.5f}};
  const float feet = free.min.y + room;                                               // share of the screen's height
  constexpr float Person = 2.1f;                                                      // m, with hat
  const float halfHeight = Person / (2 * targetDistance * std::max(1 - feet, 0.1f));  // of the picture, at a metre
  constexpr float Closer = 0.78f;  // beside the shop they have the whole height
  if (free.size.x < 1) view.fovDeg *= Closer;
  view.fovDeg = std::max(view.fovDeg, 2 * std::atan(halfHeight) * RadToDeg);
  const float tanHalf = LevelCameraOverride::TanHalfFov(view.fovDeg);
  const float above = std::atan((2 * feet - 1) * tanHalf);  // the middle
  view.pitchDeg = (std::atan(view.cameraPosition.y / targetDistance) + above) * RadToDeg;

  const Camera* camera = Camera::Main();
  if (!hud || !camera) return;
  constexpr float Head = 1.75f;  // m above the floor
  const Vec2 back = hud->BackCorner01();
  const float width = 2 * targetDistance * tanHalf * camera->Aspect();  // m of the picture where they stand
  view.cameraPosition.x = (0.5f - free.Center().x) * width;

  // On tablets the heads reach up to the way back: then all stand to the right of it.
  const float aside = (0.5f - back.x) * width - rowWidth / 2, mostAside = (rowWidth - width) / 2;
  if (LevelCameraOverride::ScreenY01(view.Pose(), {0, Head, view.cameraPosition.z + targetDistance}) > 2 * back.y - 1)
    view.cameraPosition.x = std::min(view.cameraPosition.x, std::max(aside, mostAside));
}

}  // namespace Doduva
