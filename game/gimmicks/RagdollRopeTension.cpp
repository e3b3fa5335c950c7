/*
 * Turns the pull of a rope into motion of the person who holds it. ReceiveRopeTension splits each
 * tug between the whole body, or the bundle he is tied up in, and the one body part that grips.
 * HoldsRope tells the rope whether to stay tied, and the time of the last tug lets IsDragging
 * answer for him and his bundle.
 */
#include "game/gimmicks/RagdollRopeTension.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/ice/RagdollIceFreezeReaction.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva {

COMPONENT(RagdollRopeTension);

using Bola::BindClusterRegistry;

void RagdollRopeTension::OnCreate() {
  bindable_ = Owner().InParents<Bola::RagdollBindable>(Search::IncludeInactive);
  controller_ = Owner().InParents<ActiveRagdoll::ActiveRagdollController>(Search::IncludeInactive);
  if (!bindable_)
    Log::Warning("[RagdollRopeTension] " + Owner().Name() + ": 親に RagdollBindable が無く、紐で引きずれません", this);
}

void RagdollRopeTension::ReceiveRopeTension(Vec3 accel, Vec3 worldPoint) {
  if (!bindable_ || (!receiveBeforeBound && !bindable_->IsBound())) return;
  // Noted before the pull is scaled, so he counts as dragged even when both shares are 0.
  pulledAt_ = Time::Now();
  // Must come before both uses, or the grip would still be drawn down.
  if (suppressDownwardPull_) accel = FlattenDownwardPull(accel);
  if (bodyTensionScale > 0) PullBody(accel * bodyTensionScale);
  if (localTensionAccel <= 0) return;
  if (Rigidbody* grip = GripBody(); grip && !grip->IsKinematic())
    grip->AddForceAt(ClampLength(accel, localTensionAccel) * grip->Mass(), worldPoint);
}

bool RagdollRopeTension::IsDragging(const Bola::RagdollBindable& person) {
  constexpr float slack = 0.3f;  // s between two tugs
  const auto isPulled = [](const Bola::RagdollBindable* one) {
    const auto* tension = one->Owner().InChildren<RagdollRopeTension>();
    return tension && Time::Now() - tension->pulledAt_ < slack;
  };
  const auto* bundle = BindClusterRegistry::TryGetBoundCluster(&person);
  // In a bundle, one person who was pulled within the last 0.3 s is enough for all.
  return bundle ? std::ranges::any_of(bundle->People(), isPulled) : isPulled(&person);
}

void RagdollRopeTension::PullBody(Vec3 accel) const {
  if (auto* bundle = BindClusterRegistry::TryGetBoundCluster(bindable_.get()))
    bundle->ApplyBundleRigidStep(accel * Time::Delta(), Zero);
  else
    bindable_->AddClusterAcceleration(accel);
}

bool RagdollRopeTension::HoldsRope() const {
  // Without a person there is nobody to let go, so the rope stays tied.
  if (!bindable_) return true;
  const auto* bundle = BindClusterRegistry::TryGetBoundCluster(bindable_.get());
  if (bundle && bundle->HasPillar()) return false;
  return !Bola::RagdollIceFreezeReaction::IsInIce(bindable_->Owner());
}

Rigidbody* RagdollRopeTension::GripBody() {
  // While the controller has no parts yet, this returns null without a warning and the search is
  // repeated at the next tug. Once found, the body is kept.
  if (gripBody_ || !controller_ || controller_->Parts().empty()) return gripBody_.get();
  if (const auto* part = controller_->Part(gripPart)) gripBody_ = part->body;
  if (!gripBody_ && !std::exchange(warned_, true))
    Log::Warning(fmt::format("[RagdollRopeTension] {}: 部位 {} が見つかりません", Owner().Name(), ToText(gripPart)),
                 this);
  return gripBody_.get();
}

}  // namespace Doduva
