// What a rope over head and legs does to a person: it hangs limp, with limbs that flail.
#include "game/people/bound/RagdollBindable.h"
#include "game/people/shape/PersonLoopBones.h"

namespace Doduva::Bola {

std::shared_ptr<const Sim::IVerticalLoopBoneSource> RagdollBindable::LoopBones() {
  if (!loopBones_) loopBones_ = std::make_shared<PersonLoopBones>(this);
  return loopBones_;
}

void RagdollBindable::PrepareVerticalLoopBound(bool limp, bool tangled) {
  verticalLoopRagdollPending_ = limp && !isBound_;
  verticalLoopTangledPending_ = verticalLoopRagdollPending_ && tangled;
  motion.SetCaught(false, false, false);
}

void RagdollBindable::StartVerticalLoopFlail() {
  motion.StartFlail(std::exchange(verticalLoopTangledPending_, false));
  if (!HasParts()) return;
  controller->Recover();
  for (int part = 0; part < PartCount; ++part)
    controller->SetPartWeight(static_cast<PartId>(part), VerticalLoopFlailPartWeight(static_cast<PartId>(part)));
  DropSupport();
}

bool RagdollBindable::OnHorizontalRewrap() {
  if (!motion.IsFlailing()) return false;
  motion.EndFlail();
  if (HasParts())
    for (int part = 0; part < PartCount; ++part) controller->SetPartWeight(static_cast<PartId>(part), 1);
  TriggerAttention();
  return true;
}

float RagdollBindable::VerticalLoopFlailPartWeight(PartId part) {
  return part == PartId::Hips || part == PartId::Torso ? 0 : 1;
}

}  // namespace Doduva::Bola
