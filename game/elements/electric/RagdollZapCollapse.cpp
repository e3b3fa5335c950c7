/*
 * Holds the walker for the length of a stun, then hands the person to RagdollSlipReaction. Begin
 * gathers the wishes of one or more shocks in pending_, OnFrame counts down, and Collapse passes
 * them on. While owning_ is set the walker is held, and ReleaseOwnership is the one way out: after
 * the fall, when the person gets bound, or on disabling.
 */
#include "game/elements/electric/RagdollZapCollapse.h"

#include "engine/core/Time.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/RagdollSlipReaction.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva::Bola {

COMPONENT(RagdollZapCollapse);

void RagdollZapCollapse::OnCreate() {
  bindable_ = Owner().Get<RagdollBindable>();
  walker_ = Owner().Get<ActiveRagdoll::RagdollWalker>();
}

bool RagdollZapCollapse::Begin(float stunSeconds, float downSeconds, int fieldEventId, bool collapsePreservedGaits,
                               float footKickSpeed, bool relaxMusclesOnCollapse, Vec3 lean) {
  if (!IsActiveAndEnabled() || !walker_ || !bindable_ || bindable_->IsBound()) return false;
  if (ResolvePreserve(walker_->PreserveIdleMotion(), walker_->AllowZapCollapse(), collapsePreservedGaits)) return false;

  if (downSeconds <= 0) downSeconds = DefaultDownSeconds;
  // The same event again changes nothing during the stun. Once that is over it trips the person
  // directly, without a second stun.
  if (reacted_.Has(fieldEventId)) {
    if (!owning_)
      RagdollSlipReaction::Trip(bindable_.get(), downSeconds, footKickSpeed, fieldEventId, -1, collapsePreservedGaits,
                                relaxMusclesOnCollapse, lean);
    return true;
  }
  if (fieldEventId != 0) reacted_.Add(fieldEventId);

  // Wishes join: flags add up and the strongest kick wins, while the event and the time on the
  // ground are those of the latest shock. A nearly zero lean leaves the earlier one in place.
  pending_.relaxMuscles |= relaxMusclesOnCollapse;
  pending_.optIn |= collapsePreservedGaits;
  pending_.kickSpeed = std::max(pending_.kickSpeed, footKickSpeed);
  if (LengthSquared(Flat(lean)) > 1e-6f) pending_.lean = Flat(lean);
  pending_.eventId = fieldEventId;
  pending_.downSeconds = downSeconds;
  // The longer time counts, not the sum: with 0.5 s left, a new 0.3 s changes nothing.
  remaining_ = std::max({remaining_, stunSeconds, MinStunSeconds});
  if (!std::exchange(owning_, true)) walker_->Hold(*this);
  return true;
}

void RagdollZapCollapse::OnFrame() {
  if (!owning_) return;
  if (!bindable_ || bindable_->IsBound()) return ReleaseOwnership();
  remaining_ -= Time::Delta();
  if (remaining_ <= 0) Collapse();
}

// The slip takes over and holds the walker itself.
void RagdollZapCollapse::Collapse() {
  // Must come before ReleaseOwnership, which empties pending_ and lets go of the walker.
  RagdollSlipReaction::Trip(bindable_.get(), pending_.downSeconds, pending_.kickSpeed, pending_.eventId, -1,
                            pending_.optIn, pending_.relaxMuscles, pending_.lean);
  ReleaseOwnership();
}

void RagdollZapCollapse::ReleaseOwnership() {
  // Lets it be called at any time, also by OnDisable without a stun, and keeps LetGo paired with
  // one Hold.
  if (!std::exchange(owning_, false)) return;
  pending_ = {};
  remaining_ = 0;
  if (walker_) walker_->LetGo(*this);
}

}  // namespace Doduva::Bola
