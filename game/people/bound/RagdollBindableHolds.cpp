// Who holds its body, and what becomes of it when nobody does any more.
#include "engine/physics/Rigidbody.h"
#include "game/people/body/ActiveRagdollConfig.h"
#include "game/people/bound/GetsUp.h"
#include "game/people/bound/RagdollBindableInside.h"
#include "game/people/falls/RagdollSlipReaction.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva::Bola {

using ActiveRagdoll::RagdollGroup;

// The hold is recorded first and Obey then compares old and new, so what the body does follows
// from all holds together, not from this one alone.
void RagdollBindable::Hold(const Component& owner, BodyHold may) {
  inside_->holds.Put(owner, may);
  inside_->Obey();
}

void RagdollBindable::LetGo(const Component& owner) {
  inside_->holds.Remove(owner);
  inside_->Obey();
}

BodyHold RagdollBindable::May(const Component* apartFrom) const {
  BodyHold may = inside_->holds.Left(apartFrom);
  // A rope keeps somebody off the animation even when no holder objects. As isCaught enters here
  // and not through a hold, Obey notices its change only when it next runs.
  may.animates = may.animates && may.stands && !inside_->isCaught;
  return may;
}

bool RagdollBindable::MayDrift() const {
  const auto* bundle = BindClusterRegistry::TryGetBoundCluster(this);
  if (!bundle) return May().drifts;
  return std::ranges::all_of(bundle->People(), [](const RagdollBindable* one) { return one->May().drifts; });
}

void RagdollBindable::Inside::Obey() {
  if (!its.HasParts()) return;
  // What was allowed at the last call is kept in obeyed, and the steps below act on changes only;
  // repeating the same hold doesn't start getting up afresh.
  const BodyHold now = its.May(), before = std::exchange(obeyed, now);
  if (before.straightens && !now.straightens) controller->ClearAttentionPose();
  if (before.struggles && !now.struggles) motion.Rest();
  if (before.animates && !now.animates) controller->EnsureDynamicMode();
  if (before.stands && !now.stands) DropSupport();
  // Only without a rope does leave to stand bring balance and hips back; somebody caught gets
  // neither here.
  if (!before.stands && now.stands && !isCaught) {
    controller->SetBalanceAssist(controller->Config()->balanceAssist);
    controller->SetGroupWeight(RagdollGroup::Hips, 1);
    its.Owner().GetOrAdd<GetsUp>().Begin();
  }
  // Somebody without a rope would kneel on stiff legs.
  for (const RagdollGroup group : {RagdollGroup::Leg, RagdollGroup::Foot})
    controller->SetGroupWeight(group, now.stands || isCaught ? 1 : 0);
  // Set when the animation is allowed again, kept through further calls while it stays allowed,
  // and dropped when it is forbidden. Somebody already back on the animation has it false, and a
  // change of other holds leaves it so.
  standsUp = now.animates && (standsUp || !before.animates);
  if (!before.animates) standUpElapsed = 0;
}

// Onto its animation, as soon as it stands there.
void RagdollBindable::Inside::StandUp(float dt) {
  standsUp = !isCaught && !controller->IsAnimDrivenPreBind();
  if (!standsUp) return;
  // Counted before the checks below, so the time spent rising or falling is part of what
  // ShouldReturnToAnimDriven is given.
  standUpElapsed += dt;
  if (const auto* rise = its.Owner().Get<GetsUp>(); rise && rise->IsRising()) return;
  if (!IsWhereItStands()) return;
  const auto& hips = PartOf(PartId::Hips);
  // Cosine of the angle between the two hips: 1 when they agree, 0 at 90 degrees, -1 when opposed.
  const float upright =
      hips.animBone ? Dot(hips.body->Rotation() * Right, hips.animBone->Rotation() * Right) : 1;  // bones lie along x
  if (!RagdollSlipReaction::ShouldReturnToAnimDriven(upright, controller->AverageJointErrorDeg(), standUpElapsed))
    return;
  // Before the change of mode, because IsWhereItStands compared heights only and the body may be
  // far off sideways.
  its.RealignAnimToBody();
  controller->TryEnterAnimDrivenMode();
  standsUp = false;
}

// Not while it falls out of the sky, or somebody's ice lies on it.
bool RagdollBindable::Inside::IsWhereItStands() const {
  constexpr float reach = 0.3f;  // m
  const auto& hips = PartOf(PartId::Hips);
  // Height alone counts, and the reach grows with the person: at scale 1.2 it is 0.36 m.
  return !hips.animBone || std::abs(hips.animBone->Position().y - hips.body->Position().y) < reach * its.BindScale();
}

// The person is a holder of its own body here, and only these two permissions are rewritten, so a
// lost leave to stand survives. With suppress false and the second argument true it struggles
// again but doesn't straighten.
void RagdollBindable::SuppressBoundBodyMotion(bool suppress, bool keepAttentionPoseSuppressed) {
  BodyHold own = inside_->holds.Of(*this);
  own.struggles = !suppress;
  own.straightens = !suppress && !keepAttentionPoseSuppressed;
  Hold(*this, own);
}

void RagdollBindable::SuppressStandingSupport() {
  BodyHold own = inside_->holds.Of(*this);
  if (std::exchange(own.stands, false)) Hold(*this, own);
  // Also when nothing changed above: if another holder had already forbidden standing, Obey sees
  // no change and drops nothing.
  if (HasParts()) inside_->DropSupport();
}

}  // namespace Doduva::Bola
