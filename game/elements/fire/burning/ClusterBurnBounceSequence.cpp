/*
 * Makes a bound bundle hop as one body: its centre of mass and average velocity stand for
 * everybody, and each change of speed goes to the cluster as one rigid step. Begin frees the
 * bundle's motion and holds its people; OnDone gives back the damping and lets them go.
 */
#include "game/elements/fire/burning/ClusterBurnBounceSequence.h"

#include "game/elements/fire/burning/BurnBounceSequenceMath.h"
#include "game/people/bound/FaceUp.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/throw/bundle/BindCluster.h"

namespace Doduva::Bola {

COMPONENT(ClusterBurnBounceSequence);

using Math = BurnBounceSequenceMath;

bool ClusterBurnBounceSequence::Begin(BindCluster& boundCluster, const Element& definition) {
  // The pillar is checked first, so a refused bundle stays Idle. The base only arms the launch, so
  // the cluster can be set after it.
  if (boundCluster.HasPillar() || !BurnBounceSequence::Begin(definition)) return false;
  cluster_ = &boundCluster;
  cluster_->BeginFreeMotion();
  for (RagdollBindable* person : cluster_->People()) {
    person->SuppressStandingSupport();
    person->Hold(*this);
  }
  return true;
}

void ClusterBurnBounceSequence::OnPhysicsStep() {
  constexpr float drag = 0.05f;  // 1/s
  // Stops once the phase is Done, so it can't overwrite the damping that OnDone has restored.
  if (IsAirborne() && cluster_) cluster_->SetAnchorDamping(drag, drag);
  BurnBounceSequence::OnPhysicsStep();
}

std::optional<BurnBounceSequence::Motion> ClusterBurnBounceSequence::Measure() const {
  const std::optional<Vec3> center = cluster_ ? cluster_->TryGetBundleCenterOfMass() : std::nullopt;
  if (!center) return std::nullopt;
  return Motion{*center, cluster_->BundleAverageVelocity()};
}

void ClusterBurnBounceSequence::Launch(float upSpeed, Vec3 push) {
  // The step takes a difference: from an average of 1 m/s to a target of 4 it adds 3.
  cluster_->ApplyBundleRigidStep(Math::BundleLaunchDelta(upSpeed, cluster_->BundleAverageVelocity().y) + push, Zero);
  // StopRising comes through here with 0 and must not turn anybody.
  if (upSpeed > 0) FaceUp::Turn(*cluster_);
}

void ClusterBurnBounceSequence::SlowDown(float keep) {
  if (cluster_)
    cluster_->ApplyBundleRigidStep(Math::BundleHorizontalDampDelta(cluster_->BundleAverageVelocity(), keep), Zero);
}

void ClusterBurnBounceSequence::OnDone() {
  if (!cluster_) return;
  cluster_->RestoreAnchorDamping();
  for (RagdollBindable* person : cluster_->People()) person->LetGo(*this);
}

}  // namespace Doduva::Bola
