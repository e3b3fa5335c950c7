// What a rope over head and legs does to a person: it hangs limp, with limbs that flail.
#include "game/people/bound/RagdollBindableInside.h"
#include "game/people/shape/PersonLoopBones.h"

namespace Doduva::Bola {

// ---- What the rope meets -----------------------------------------------------------------------

RagdollBindable::LoopSection RagdollBindable::TryBuildVerticalLoopSection(Vec3 wrapAxis, float ropeRadius,
                                                                          std::optional<Vec3> pivot) {
  // The geometry of the loop is worked out in LoopedBody; this and the next few methods only pass
  // their arguments on.
  return inside_->looped.BuildSection(wrapAxis, ropeRadius, pivot);
}

RagdollBindable::LoopSection RagdollBindable::TryBuildTiltBlendFrame(Vec3 drawnAxis, Vec3 fallbackLateral,
                                                                     float ropeRadius) {
  return inside_->looped.BuildTiltFrame(drawnAxis, fallbackLateral, ropeRadius);
}

RagdollBindable::LoopSection RagdollBindable::TryBuildClusterTiltBlendFrame(const Sim::CylinderSurface& cluster,
                                                                            Vec3 drawnAxis, Vec3 fallbackLateral,
                                                                            float ropeRadius) {
  // Unlike the overload above, this one hands over the bundle's surface, for a rope round several
  // people.
  return inside_->looped.BuildTiltFrame(cluster, drawnAxis, fallbackLateral, ropeRadius);
}

int RagdollBindable::CollectVerticalLoopCatchCapsules(int armPick, bool thighs,
                                                      std::span<VerticalLoopCatchCapsule> into) const {
  return inside_->looped.CollectCatchCapsules(armPick, thighs, into);
}

int RagdollBindable::CollectVerticalLoopSkinBones(bool leftArm, bool rightArm,
                                                  std::span<VerticalLoopSkinBone> into) const {
  return inside_->looped.CollectSkinBones(leftArm, rightArm, into);
}

std::optional<Pose> RagdollBindable::TryGetPartPose(int part) const { return inside_->looped.TryGetPartPose(part); }

std::shared_ptr<const Sim::IVerticalLoopBoneSource> RagdollBindable::LoopBones() {
  // Made on first use and then kept, so every caller shares the same source.
  if (!inside_->loopBones) inside_->loopBones = std::make_shared<PersonLoopBones>(this);
  return inside_->loopBones;
}

// ---- What it does to the body ------------------------------------------------------------------

void RagdollBindable::SetVerticalLoopCaught(bool leftArm, bool rightArm, bool thighs) {
  inside_->motion.SetCaught(leftArm, rightArm, thighs);
}

bool RagdollBindable::IsVerticalLoopCaught(int part) const { return inside_->motion.IsCaught(part); }

// Call this before the bind, and before SetVerticalLoopCaught, because it clears what was caught.
// A person already bound gets no pending flail, and tangled arms are noted only together with a
// limp body: limp = false with tangled = true leaves both flags false.
void RagdollBindable::PrepareVerticalLoopBound(bool limp, bool tangled) {
  inside_->verticalLoopRagdollPending = limp && !inside_->isBound;
  inside_->verticalLoopTangledPending = inside_->verticalLoopRagdollPending && tangled;
  inside_->motion.SetCaught(false, false, false);
}

void RagdollBindable::Inside::StartVerticalLoopFlail() {
  // The exchange uses the tangled flag up, so that a later flail doesn't inherit it. The flail
  // itself is started even while there are no parts to weaken.
  motion.StartFlail(std::exchange(verticalLoopTangledPending, false));
  if (!its.HasParts()) return;
  controller->Recover();
  // Hips and torso go limp while head and limbs keep full weight, so the body hangs from the rope
  // and its limbs can still follow the flail's targets.
  for (int part = 0; part < PartCount; ++part)
    controller->SetPartWeight(static_cast<PartId>(part), VerticalLoopFlailPartWeight(static_cast<PartId>(part)));
  // With support left in place, the hips would be held up instead of hanging.
  DropSupport();
}

// Turns a flailing person into one bound round the body. Returns false and changes nothing if no
// flail was running; otherwise true, once the part weights are back at 1 and attention has been
// triggered.
bool RagdollBindable::OnHorizontalRewrap() {
  if (!inside_->motion.IsFlailing()) return false;
  inside_->motion.EndFlail();
  // Undoes the zero weights that StartVerticalLoopFlail gave hips and torso; without this they
  // would stay limp.
  if (HasParts())
    for (int part = 0; part < Inside::PartCount; ++part) controller->SetPartWeight(static_cast<PartId>(part), 1);
  TriggerAttention();
  return true;
}

float RagdollBindable::VerticalLoopFlailPartWeight(PartId part) {
  return part == PartId::Hips || part == PartId::Torso ? 0 : 1;
}

}  // namespace Doduva::Bola
