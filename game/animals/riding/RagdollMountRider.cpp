#include "game/animals/riding/RagdollMountRider.h"

#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"

namespace Doduva {

COMPONENT(RagdollMountRider);

void RagdollMountRider::StopFollowing() {
  stopped_ = true;
  SetEnabled(false);
}

void RagdollMountRider::ThrowOff(Vec3 velocity, float tumbleDegPerSecond) {
  StopFollowing();
  if (!GimmickRagdoll::Launch(rider_.get(), velocity, tumbleDegPerSecond)) {
    GimmickRagdoll::Drop(rider_.get());
    return;
  }
  rider_->MarkBoundExternally();
  rider_->controller->Relax();  // or he would go on sitting in the air
}

// One rope alone leaves him in his seat until it is tied. Two in one rope are drawn together, away from it.
bool RagdollMountRider::HasLostSeat() const {
  return rider_ && (rider_->IsBound() || rider_->InCluster() || rider_->StandingSupportSuppressed());
}

void RagdollMountRider::OnCreate() { rider_ = Owner().Get<Bola::RagdollBindable>(); }

void RagdollMountRider::OnLateFrame() {
  if (stopped_ || !saddleAnchor) return;
  if (HasLostSeat()) {
    rider_->SuppressStandingSupport();  // or he would hang in the air where he sat
    return StopFollowing();
  }
  const Vec3 heading = Flat((yawSource ? yawSource : saddleAnchor)->Forward());
  Quat rotation = LengthSquared(heading) > 1e-6f ? LookRotation(heading) : Owner().Rotation();
  if (extraRollDeg_ != 0) rotation = rotation * AngleAxis(extraRollDeg_, Forward);
  Owner().SetPose(saddleAnchor->PointToWorld(mountLocalOffset), rotation);
}

}  // namespace Doduva
