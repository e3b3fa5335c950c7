#include "game/animals/riding/RagdollMountRider.h"

namespace Doduva {

COMPONENT(RagdollMountRider);

void RagdollMountRider::StopFollowing() {
  stopped_ = true;
  SetEnabled(false);
}

void RagdollMountRider::OnLateFrame() {
  if (stopped_ || !saddleAnchor) return;
  const Vec3 heading = Flat((yawSource ? yawSource : saddleAnchor)->Forward());
  Quat rotation = LengthSquared(heading) > 1e-6f ? LookRotation(heading) : Owner().Rotation();
  if (extraRollDeg_ != 0) rotation = rotation * AngleAxis(extraRollDeg_, Forward);
  Owner().SetPose(saddleAnchor->PointToWorld(mountLocalOffset), rotation);
}

}  // namespace Doduva
