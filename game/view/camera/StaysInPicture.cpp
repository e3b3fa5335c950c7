/*
 * Pushes an object sideways, once at the start, until its outline keeps the margin from both edges
 * of the main camera's view. The width is measured along the camera's right axis, so the depth
 * stays as it was.
 */
#include "game/view/camera/StaysInPicture.h"

#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"

namespace Doduva {

COMPONENT(StaysInPicture);

void StaysInPicture::OnStart() {
  const Camera* camera = Camera::Main();
  const auto* renderer = Owner().InChildren<Renderer>();
  if (!camera || !renderer) return;
  const Bounds shown = renderer->WorldBounds();
  const Vec3 right = camera->Owner().Right(),
             half = right * Dot(Vec3(std::abs(right.x), 0, std::abs(right.z)), shown.extents);
  const auto across = [&](Vec3 place) { return camera->WorldToViewport(place).x; };
  const float from = across(shown.center - half), to = across(shown.center + half);
  const float inward = std::max(margin - from, 0.0f) - std::max(to - (1 - margin), 0.0f);  // of the screen's width
  // Half spans (to - from) / 2 of the screen. With from 0.9, to 1.005 and margin 0.015, inward is
  // -0.02 and the shift -0.04 / 0.105, about -0.38 of half.
  if (to > from) Owner().SetPosition(Owner().Position() + half * (2 * inward / (to - from)));
}

}  // namespace Doduva
