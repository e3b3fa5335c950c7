/*
 * Passes on the inner source's nodes, but replaces those before the roll anchor with positions
 * that the first request stored in the anchor's frame.
 */
#include "game/people/shape/PelvisLockedCurveSource.h"

namespace Doduva::Bola {

ICoilFollowSource::BodyCurve PelvisLockedCurveSource::GetBodyCurveNodes(std::span<Vec3, MaxNodes> nodes) {
  ICoilFollowSource* inner = Inner();
  if (!inner) return {};
  const BodyCurve curve = inner->GetBodyCurveNodes(nodes);
  if (curve.rollAnchor <= 0 || curve.rollAnchor >= curve.count) return curve;

  const auto anchor = static_cast<std::size_t>(curve.rollAnchor);
  const Pose pelvis{nodes[anchor], inner->CoilRollReference()};
  // A changed node count or anchor index stores the legs anew, as the old positions no longer
  // match the nodes.
  const bool isLocked = lockedFor_.count == curve.count && lockedFor_.rollAnchor == curve.rollAnchor;
  for (std::size_t i = 0; i < anchor; ++i) {
    if (isLocked)
      nodes[i] = pelvis.ToWorld(legs_[i]);
    else
      legs_[i] = pelvis.ToLocal(nodes[i]);
  }
  lockedFor_ = curve;
  return curve;
}

}  // namespace Doduva::Bola
