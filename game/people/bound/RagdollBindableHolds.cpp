// Who holds its body, and what becomes of it when nobody does any more.
#include "engine/physics/Rigidbody.h"
#include "game/elements/RagdollSlipReaction.h"
#include "game/people/body/ActiveRagdollConfig.h"
#include "game/people/bound/GetsUp.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva::Bola {

using ActiveRagdoll::RagdollGroup;

void RagdollBindable::Hold(const Component& owner, BodyHold may) {
  holds_.Put(owner, may);
  Obey();
}

void RagdollBindable::LetGo(const Component& owner) {
  holds_.Remove(owner);
  Obey();
}

BodyHold RagdollBindable::May(const Component* apartFrom) const {
  BodyHold may = holds_.Left(apartFrom);
  may.animates = may.animates && may.stands && !isCaught_;
  return may;
}

void RagdollBindable::Obey() {
  if (!HasParts()) return;
  const BodyHold now = May(), before = std::exchange(obeyed_, now);
  if (before.straightens && !now.straightens) controller->ClearAttentionPose();
  if (before.struggles && !now.struggles) motion.Rest();
  if (before.animates && !now.animates) controller->EnsureDynamicMode();
  if (before.stands && !now.stands) DropSupport();
  if (!before.stands && now.stands && !isCaught_) {
    controller->SetBalanceAssist(controller->Config()->balanceAssist);
    controller->SetGroupWeight(RagdollGroup::Hips, 1);
    Owner().GetOrAdd<GetsUp>().Begin();
  }
  // Somebody without a rope would kneel on stiff legs.
  for (const RagdollGroup group : {RagdollGroup::Leg, RagdollGroup::Foot})
    controller->SetGroupWeight(group, now.stands || isCaught_ ? 1 : 0);
  standsUp_ = now.animates && (standsUp_ || !before.animates);
  if (!before.animates) standUpElapsed_ = 0;
}

// Onto its animation, as soon as it stands there.
void RagdollBindable::StandUp(float dt) {
  standsUp_ = !isCaught_ && !controller->IsAnimDrivenPreBind();
  if (!standsUp_) return;
  standUpElapsed_ += dt;
  if (const auto* rise = Owner().Get<GetsUp>(); rise && rise->IsRising()) return;
  const auto& hips = PartOf(PartId::Hips);
  const float upright =
      hips.animBone ? Dot(hips.body->Rotation() * Right, hips.animBone->Rotation() * Right) : 1;  // bones lie along x
  if (!RagdollSlipReaction::ShouldReturnToAnimDriven(upright, controller->AverageJointErrorDeg(), standUpElapsed_))
    return;
  RealignAnimToBody();
  controller->TryEnterAnimDrivenMode();
  standsUp_ = false;
}

void RagdollBindable::SuppressBoundBodyMotion(bool suppress, bool keepAttentionPoseSuppressed) {
  BodyHold own = holds_.Of(*this);
  own.struggles = !suppress;
  own.straightens = !suppress && !keepAttentionPoseSuppressed;
  Hold(*this, own);
}

void RagdollBindable::SuppressStandingSupport() {
  BodyHold own = holds_.Of(*this);
  if (std::exchange(own.stands, false)) Hold(*this, own);
  if (HasParts()) DropSupport();
}

}  // namespace Doduva::Bola
