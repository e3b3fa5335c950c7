/*
 * Draws the hit surface that each bindable target at or below this object reports. Every late
 * frame begins the picture again, asks each target for its surface, fixes two directions across
 * the axis and hands both to the draw methods. Those only read the surface; the section lets them
 * turn an angle into a direction.
 */
#include "game/dev/WrapSurfaceDrawer.h"

#include <numbers>
#include <optional>

#include "engine/picture/Renderer.h"
#include "game/rope/coil/CylinderSurface.h"
#include "game/things/BindableBeam.h"
#include "game/throw/targets/IBindable.h"

namespace Doduva::Bola::Debugging {

COMPONENT(WrapSurfaceDrawer);

namespace {
constexpr Color AxisColor{0.1f, 1, 0.55f}, OutlineColor{0.2f, 0.85f, 1}, ExactColor{1, 1, 1},
    RadiusColor{1, 0.75f, 0.1f}, EndColor{1, 0.25f, 0.25f}, BoundsColor{0.5f, 0.5f, 0.5f, 0.5f};
constexpr float Low = 0.02f, High = 0.98f;  // of the height, between which a rope may hit
constexpr float FullTurn = 2 * std::numbers::pi_v<float>;
}  // namespace

void WrapSurfaceDrawer::OnLateFrame() {
  picture_.Begin("WrapSurfaces");
  for (IBindable* target : Owner().AllInChildren<IBindable>()) {
    const Sim::CylinderSurface surface = target->GetHitSurface();
    const Section section = SectionOf(surface);
    DrawAxis(surface, section);
    const int rings = std::clamp(gizmoRingCount, 1, 9);
    for (int i = 0; i < rings; ++i) {
      // One ring sits in the middle, which also avoids dividing by zero; three sit at 0.02, 0.5
      // and 0.98 of the height.
      const float share = rings == 1 ? 0.5f : Lerp(Low, High, static_cast<float>(i) / static_cast<float>(rings - 1));
      DrawOutline(surface, section, share * surface.height, OutlineColor);
    }
    // With two rings or more the outermost lie at these same heights, so the red ones are drawn
    // after them.
    for (const float end : {Low, High}) DrawOutline(surface, section, end * surface.height, EndColor);
    DrawMiddle(*target, surface, section);
    if (const auto* component = dynamic_cast<Component*>(target); component && gizmoShowRendererBounds)
      DrawBounds(component->Owner());
  }
}

WrapSurfaceDrawer::Section WrapSurfaceDrawer::SectionOf(const Sim::CylinderSurface& surface) {
  // A polar or elliptic surface has a radius that depends on direction, so angles must count from
  // its own refU. On a round one any direction across the axis will do: the cross with Up vanishes
  // for an upright axis, and the one with Right then steps in.
  const bool hasSides = surface.IsPolar() || surface.IsElliptic();
  const Vec3 u =
      hasSides ? surface.refU : DirectionOr(Cross(surface.axis, Up), DirectionOr(Cross(surface.axis, Right), Forward));
  return {u, Cross(surface.axis, u)};
}

void WrapSurfaceDrawer::DrawAxis(const Sim::CylinderSurface& surface, const Section& section) {
  const float height = surface.height, head = 0.35f * surface.radius;
  const Vec3 top = surface.AxisPointAt(height);
  picture_.Line(surface.AxisPointAt(Low * height), surface.AxisPointAt(High * height), AxisColor);
  picture_.Line(surface.basePoint, surface.AxisPointAt(Low * height), EndColor);
  picture_.Line(surface.AxisPointAt(High * height), top, EndColor);
  picture_.Ball(surface.basePoint, 0.08f * surface.radius, AxisColor);
  for (const Vec3 side : {section.u, -section.u, section.v, -section.v})
    picture_.Line(top, top - surface.axis * head + side * (head / 2), AxisColor);
}

void WrapSurfaceDrawer::DrawOutline(const Sim::CylinderSurface& surface, const Section& section, float z, Color color) {
  const int segments = std::clamp(gizmoRingSegments, 8, 128);
  const auto point = [&](int i) {
    const Vec3 way = section.At(static_cast<float>(i) * FullTurn / static_cast<float>(segments));
    // The radius is asked for at this height and direction, so the outline can follow shapes that
    // aren't round or that change along the axis.
    return surface.AxisPointAt(z) + way * surface.RadiusAt(z, way);
  };
  for (int i = 0; i < segments; ++i) picture_.Line(point(i), point(i + 1), color);
}

// The circle uses the plain radius at every angle, so a gap to the outline shows where the surface
// departs from it.
void WrapSurfaceDrawer::DrawMiddle(IBindable& target, const Sim::CylinderSurface& surface, const Section& section) {
  constexpr int segments = 32;
  const Vec3 middle = surface.AxisPointAt(surface.height / 2);
  const auto onCircle = [&](int i) {
    return middle + section.At(static_cast<float>(i) * FullTurn / segments) * surface.radius;
  };
  for (int i = 0; i < segments; ++i) picture_.Line(onCircle(i), onCircle(i + 1), RadiusColor);

  const auto* beam = dynamic_cast<BindableBeam*>(&target);
  if (!beam || !gizmoShowExactSection || !surface.IsPolar()) return;
  // Half sizes of 0.1 and 0.05 put the corners 0.1 out along u and 0.05 along v.
  const Vec3 u = section.u * beam->HalfSection().x, v = section.v * beam->HalfSection().y;
  const Vec3 corners[] = {middle + u + v, middle - u + v, middle - u - v, middle + u - v};
  for (int i = 0; i < 4; ++i) picture_.Line(corners[i], corners[(i + 1) % 4], ExactColor);
}

void WrapSurfaceDrawer::DrawBounds(const SceneObject& target) {
  // Starts from the first visible part, not from an empty box that could pull the origin in. With
  // nothing visible no box is drawn.
  std::optional<Bounds> all;
  for (const Renderer* part : target.AllInChildren<Renderer>()) {
    if (!part->IsVisible()) continue;
    if (!all) all = part->WorldBounds();
    all->Include(part->WorldBounds());
  }
  if (all) picture_.Box(*all, BoundsColor);
}

}  // namespace Doduva::Bola::Debugging
