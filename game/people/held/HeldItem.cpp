// How it lies in the hand.
#include "game/people/held/HeldItem.h"

#include "engine/core/Log.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Joint.h"
#include "engine/sound/Sound.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/figure/SuitVisualRetarget.h"
#include "game/people/held/HeldItemHandIk.h"

namespace Doduva::Bola {

using ActiveRagdoll::SuitVisualRetarget;

COMPONENT(HeldItem);

HeldItem::HeldItem() = default;
HeldItem::~HeldItem() = default;

void HeldItem::OnCreate() {
  bindable_ = Owner().InParents<RagdollBindable>();
  controller_ = Owner().InParents<ActiveRagdoll::ActiveRagdollController>();
  if (!bindable_)
    Log::Warning(fmt::format("[HeldItem] {}: 親に RagdollBindable が見つからず、拘束時に手放せません", Owner().Name()),
                 this);
  if (followVisualBone && !gripBoneA) FindVisualBone();
}

// The hands of a body and of the costume over it lie a hand's breadth apart.
void HeldItem::FindVisualBone() {
  const Component* holder = bindable_ ? static_cast<Component*>(bindable_.get()) : controller_.get();
  const SuitVisualRetarget* costume =
      holder ? SuitVisualRetarget::FindBodyRetarget(holder) : Owner().InParents<SuitVisualRetarget>();
  if (!costume) return;
  // Climbs from the parent upward, and the nearest ancestor that has a costume bone wins.
  for (const SceneObject* bone = Owner().Parent(); bone && !visualFollowBone_; bone = bone->Parent())
    visualFollowBone_ = costume->FindSuitBoneFor(bone);
  gripBoneA = visualFollowBone_;
  // The pose relative to that bone is taken at the first ApplyFollowNow, as nothing has been
  // measured yet here.
  visualFollowCapturePending_ = visualFollowBone_ != nullptr;
}

// Either keeps a fixed pose in the space of gripBoneA or works the grip out anew from the hands.
// With gripBoneA alone and none of the grip flags set it moves nothing, and the item stays as its
// parent carries it.
void HeldItem::ApplyFollowNow() {
  if (released_ || !gripBoneA) return;
  if (visualFollowCapturePending_) {
    visualFollowCapturePending_ = false;
    BeginRigidFollow();
  }
  if (!rigidFollowActive_) {
    const bool isRigid = gripFollowBoneRotation && !gripBoneB;
    if (!isRigid) {
      if (gripBoneB || gripAnchorOnBoneA || gripAxisFromHolder) ApplyGrip();
      return;
    }
    rigidLocalPos_ = gripLocalOffset;
    rigidLocalRot_ = Euler(gripLocalEuler);
    rigidFollowActive_ = true;
  }
  Owner().SetPose(gripBoneA->PointToWorld(rigidLocalPos_), gripBoneA->Rotation() * rigidLocalRot_);
}

// Freezes the pose of this moment. A second call changes nothing, so a repeated bind reaction
// can't shift the item in the hand.
void HeldItem::BeginRigidFollow() {
  if (!gripBoneA || rigidFollowActive_) return;
  rigidLocalPos_ = gripBoneA->PointToLocal(Owner().Position());
  rigidLocalRot_ = Inverse(gripBoneA->Rotation()) * Owner().Rotation();
  rigidFollowActive_ = true;
}

void HeldItem::ApplyGrip() {
  const Vec3 handA = gripBoneA->Position();
  Vec3 axis, center = handA;
  // The center stays at the first hand here, even if there is a second one.
  if (gripAxisFromHolder) {
    const SceneObject* holder = controller_ ? &controller_->Owner() : Owner().Parent();
    const Vec3 right = Flat(holder ? holder->Right() : Right);
    axis = LengthSquared(right) < 1e-6f ? Right : Normalize(right);
  } else {
    const Vec3 handB = gripBoneB ? gripBoneB->Position() : handA + gripBoneA->Right();
    // Hands less than 0.1 mm apart give no direction, so the item keeps its last pose.
    if (Distance(handA, handB) < 1e-4f) return;
    axis = (handB - handA) / Distance(handA, handB);
    if (!gripAnchorOnBoneA) center = (handA + handB) * 0.5f;
  }
  // Takes the part along the axis out of Up. Hardly anything is left when one hand is right above
  // the other, hence the cross product instead.
  Vec3 up = Up - axis * Dot(Up, axis);
  if (LengthSquared(up) < 1e-6f) up = Cross(axis, Forward);
  up = Normalize(up);
  // Makes x run along the axis: x (1, 0, 0) and up (0, 1, 0) give (0, 0, 1) to look along.
  // gripLocalOffset is measured in this frame.
  const Quat grip = LookRotation(Cross(axis, up), up);
  Owner().SetPose(center + PalmDirection(axis) * gripPalmOffset + grip * gripLocalOffset, grip * Euler(gripLocalEuler));
}

// Adds up both hands when the item hangs between them. If they point opposite ways the sum is
// zero, and gripPalmOffset then has no effect.
Vec3 HeldItem::PalmDirection(Vec3 axis) const {
  if (!gripBoneA) return Zero;
  Vec3 out = BoneOutDirection(*gripBoneA);
  if (!gripAnchorOnBoneA && gripBoneB) out += BoneOutDirection(*gripBoneB);
  out = ProjectOnPlane(out, axis);
  return LengthSquared(out) < 1e-8f ? Zero : Normalize(out);
}

Vec3 HeldItem::BoneOutDirection(const SceneObject& bone) {
  Vec3 out = HeldItemHandIk::PalmCenter(bone) - bone.Position();
  // Where the palm center coincides with the bone itself, the direction from its parent to it
  // stands in.
  if (out == Zero && bone.Parent()) out = bone.Position() - bone.Parent()->Position();
  return LengthSquared(out) < 1e-8f ? Zero : Normalize(out);
}

}  // namespace Doduva::Bola
