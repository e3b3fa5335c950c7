/*
 * Projects a cylinder's axis ends to pixels and scales its radius by the depth of the axis's
 * middle.
 */
#include "game/throw/stroke/ScreenSilhouette.h"

#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "game/rope/coil/CylinderSurface.h"

namespace Doduva::Bola {

std::optional<ScreenSilhouette> ScreenSilhouette::Of(const Sim::CylinderSurface& surface, const Camera& camera) {
  const Vec3 a = camera.WorldToScreen(surface.basePoint);
  const Vec3 b = camera.WorldToScreen(surface.AxisPointAt(surface.height));
  if (a.z <= 0 || b.z <= 0) return std::nullopt;
  // With a 60 degree view and 1080 pixels this is about 935, so a radius of 0.3 m at 5 m covers
  // about 56 pixels.
  const float pixelsPerSlope = Graphics::ScreenSize().y / (2 * std::tan(camera.fieldOfView * 0.5f * DegToRad));
  const float depth =
      Dot(surface.AxisPointAt(surface.height * 0.5f) - camera.Owner().Position(), camera.Owner().Forward());
  return ScreenSilhouette{{a.x, a.y}, {b.x, b.y}, pixelsPerSlope * surface.radius / std::max(depth, 0.01f)};
}

}  // namespace Doduva::Bola
