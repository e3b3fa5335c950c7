/*
 * Turns the rod in the late frame to a fixed yaw and pitch, and leaves it alone while its angler
 * is bound, down or getting up.
 */
#include "game/animals/fish/FishingRodPoser.h"

#include "game/people/falls/RagdollSlipReaction.h"

namespace Doduva {

COMPONENT(FishingRodPoser);

void FishingRodPoser::OnStart() {
  if (!fisherman) fisherman = Owner().InParents<Bola::RagdollBindable>();
  // Read once, so later turns of his don't carry the rod along.
  baseYawDeg_ = YawOf((fisherman ? fisherman->Owner() : Owner()).Forward());
}

void FishingRodPoser::OnLateFrame() {
  const auto* slip = fisherman ? fisherman->Owner().Get<Bola::RagdollSlipReaction>() : nullptr;
  if (ShouldHoldPose(fisherman && fisherman->IsBound(), slip && slip->IsDown(), slip && slip->IsStandingUp()))
    Owner().SetRotation(Euler(-pitchDeg, baseYawDeg_, 0));
}

}  // namespace Doduva
