/*
 * Throws a shocked person's hands up and shakes the arms harder for a while. Play takes hold of
 * the bindable, gives both hands a target in the character's frame and turns up
 * RagdollZapVibration. OnFrame counts down and calls Clear, which undoes these steps. The playing_
 * flag keeps the start and the end from running twice.
 */
#include "game/elements/electric/RagdollZapHandsUp.h"

#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/electric/RagdollZapVibration.h"
#include "game/elements/electric/ZapHandsUpMath.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva::Bola {

COMPONENT(RagdollZapHandsUp);

using ActiveRagdoll::RagdollEffectorId;
using ActiveRagdoll::RagdollPartId;

void RagdollZapHandsUp::OnCreate() {
  bindable_ = Owner().Get<RagdollBindable>();
  walker_ = Owner().Get<ActiveRagdoll::RagdollWalker>();
  controller_ = Owner().Get<ActiveRagdoll::ActiveRagdollController>();
}

bool RagdollZapHandsUp::Play(float seconds, int eventId) {
  const bool hasBody = bindable_ && bindable_->HasParts();
  if (!ShouldPlayHandsUp(hasBody, walker_ != nullptr, walker_ && walker_->PreserveIdleMotion(),
                         hasBody && bindable_->IsBound()))
    return false;
  // A further shock can lengthen the time but not shorten it. The line below then returns early,
  // so the hands keep the targets of the first event.
  remaining_ = std::max({remaining_, seconds, 0.05f});
  if (std::exchange(playing_, true)) return true;
  returns_ = true;
  bindable_->Hold(*this, {.stands = true, .struggles = true, .straightens = true});
  RaiseHands(eventId);
  ShakeArms(true);
  return true;
}

// Measured along the bent arm, from upper arm to lower arm to hand, so that the pose of the moment
// doesn't shorten it: 0.3 m and 0.25 m make 0.55 m. Without a control point for the hand it is 0.
float RagdollZapHandsUp::ArmLength(RagdollPartId upper, RagdollPartId lower, RagdollEffectorId hand) const {
  const auto* effector = controller_->GetEffector(hand);
  if (!effector || !effector->controlPoint) return 0;
  const Vec3 elbow = controller_->Part(lower)->body->Position();
  return Distance(controller_->Part(upper)->body->Position(), elbow) +
         Distance(elbow, effector->controlPoint->Position());
}

void RagdollZapHandsUp::RaiseHands(int eventId) {
  // The longer arm sets the reach for both hands, so an arm that measures 0 still gets a target.
  // If both are 0, no target is set, though Play still shakes the arms.
  Reach = ZapHandsUpMath::ReachScale *
          std::max(ArmLength(RagdollPartId::LeftUpperArm, RagdollPartId::LeftLowerArm, RagdollEffectorId::LeftHand),
                   ArmLength(RagdollPartId::RightUpperArm, RagdollPartId::RightLowerArm, RagdollEffectorId::RightHand));
  if (Reach <= 0) return;
  const auto target = [&](int side, RagdollPartId upperArm) {
    const Vec3 shoulder = controller_->WorldToCharacterFrameOffset(controller_->Part(upperArm)->body->Position());
    // The seed mixes the person, the event and the side, which is -1 for left and 1 for right, so
    // the targets can differ between people and between hands.
    return ZapHandsUpMath::HandTarget(ZapHandsUpMath::Seed(Id(), eventId, side), side, shoulder, Reach);
  };
  LeftTarget = target(-1, RagdollPartId::LeftUpperArm);
  RightTarget = target(1, RagdollPartId::RightUpperArm);
  controller_->SetEffectorTargetBodyOffset(RagdollEffectorId::LeftHand, LeftTarget, 1);
  controller_->SetEffectorTargetBodyOffset(RagdollEffectorId::RightHand, RightTarget, 1);
}

// Called with true at the start and false at the end, when the scale goes back to 1. A person
// without the vibration component simply isn't shaken.
void RagdollZapHandsUp::ShakeArms(bool hard) {
  auto* vibration = Owner().Get<RagdollZapVibration>();
  if (!vibration) return;
  vibration->SetPalmToCamera(hard);
  vibration->SetArmAmplitudeScale(hard ? 2.5f : 1);
}

void RagdollZapHandsUp::OnFrame() {
  if (!playing_) return;
  remaining_ -= Time::Delta();
  // Getting bound ends it early unless keepAfterBound_ is set; running out of time ends it in
  // either case.
  if (remaining_ <= 0 || (bindable_ && bindable_->IsBound() && !keepAfterBound_)) Clear();
}

void RagdollZapHandsUp::Clear() {
  if (!std::exchange(playing_, false)) return;
  // Back to false at the end, so that it holds for one play and not for the next.
  keepAfterBound_ = false;
  remaining_ = 0;
  ShakeArms(false);
  if (!controller_) return;
  // The targets were set at full weight, so the hands must be freed here for other movements to
  // have them again.
  controller_->ClearEffector(RagdollEffectorId::LeftHand);
  controller_->ClearEffector(RagdollEffectorId::RightHand);
  if (returns_) bindable_->LetGo(*this);
}

}  // namespace Doduva::Bola
