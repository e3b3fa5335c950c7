/*
 * Draws a horse's legs together as the rope winds round them. The events of the legs' region raise
 * cinch01_, and each late frame turns the leg roots by that much toward the region's axis. Nothing
 * here lowers cinch01_, so legs once drawn together stay so.
 */
#include "game/animals/riding/HorseLegCincher.h"

namespace Doduva {

COMPONENT(HorseLegCincher);

using Bola::BindableCurveRegion;

void HorseLegCincher::OnEnable() {
  // A region that is already set is kept; otherwise the first one for legs is taken.
  if (!legsRegion)
    for (auto* region : Owner().AllInChildren<BindableCurveRegion>(Search::IncludeInactive))
      if (!legsRegion && region->Kind() == Bola::BindRegionKind::Legs) legsRegion = region;
  if (!legsRegion) return;
  // Progress of 0.6 and then 0.4 leaves 0.6, so the legs do not spring open.
  legsRegion->RegionProgressEvent.Add(
      this, [this](BindableCurveRegion&, float progress) { cinch01_ = std::max(cinch01_, Clamp01(progress)); });
  legsRegion->RegionBoundEvent.Add(this, [this] { cinch01_ = 1; });
}

void HorseLegCincher::OnDisable() {
  if (!legsRegion) return;
  legsRegion->RegionProgressEvent.Remove(this);
  legsRegion->RegionBoundEvent.Remove(this);
}

// On top of whatever the legs are doing.
void HorseLegCincher::OnLateFrame() {
  const float weight = cinch01_ > 0 && legsRegion ? Clamp01(cinchCurve.At(cinch01_)) : 0;
  if (weight <= 0) return;
  const auto surface = legsRegion->GetHitSurface();
  const auto onAxis = [&](Vec3 point) {
    return surface.basePoint + surface.axis * Clamp(Dot(point - surface.basePoint, surface.axis), 0.0f, surface.height);
  };
  for (std::size_t i = 0; i < std::min(legRoots.size(), legTips.size()); ++i) {
    if (!legRoots[i] || !legTips[i]) continue;
    const Vec3 root = legRoots[i]->Position(), tip = legTips[i]->Position();
    // Each leg keeps to its own side of the axis, packRadius away, so that they do not all meet in
    // one line.
    const Vec3 out = DirectionOr(ProjectOnPlane(root - onAxis(root), surface.axis), Zero) * packRadius;
    const Vec3 from = tip - root, to = onAxis(tip) + out - root;
    // A vector without length has no direction to turn from or to.
    if (LengthSquared(from) < 1e-6f || LengthSquared(to) < 1e-6f) continue;
    // Slerp from no turn at all: at weight 0.5, a turn of 30 degrees becomes 15.
    legRoots[i]->SetRotation(Slerp(Quat(), FromToRotation(from, to), weight) * legRoots[i]->Rotation());
  }
}

}  // namespace Doduva
