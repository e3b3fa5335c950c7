/*
 * Turns a rope's hit on a round patch of grass into a sheaf with a fixed centre, radius and
 * height, and shrinks the patch from round to round. The first wrap query or hand-over of a round
 * latches it: bodies are swept up, a heavy core may be picked, and the result answers later
 * queries with the same hit point. The bind callbacks then pass the round on to the listeners.
 * ClearRound arms the patch again round the roots that are left or marks it exhausted, and
 * RetireExternally exhausts it at once.
 */
#include "game/things/grass/GrassBundleRegion.h"

#include "engine/physics/Rigidbody.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/levels/Level.h"
#include "game/levels/clear/ForfeitReasons.h"
#include "game/people/bound/CoilAnchor.h"
#include "game/rope/coil/WrapCoverage.h"
#include "game/rope/coil/WrapSurfaceQuery.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva::Bola {

COMPONENT(GrassBundleRegion);

// The armed circle starts as the full patch. ClearRound narrows it later, with patchRadius still
// the upper limit.
void GrassBundleRegion::OnCreate() {
  armedCenter_ = Owner().Position();
  armedRadius_ = patchRadius;
}

void GrassBundleRegion::OnStart() {
  if (!sweepBindables) return;
  const auto* level = Owner().InParents<Level>(Search::IncludeInactive);
  // Candidates are collected once, below the level or else below the parent. Inactive ones are
  // taken too, since IsSwept looks at their state anew at each gather.
  const SceneObject* root = level ? &level->Owner() : Owner().Parent();
  if (!root) return;
  for (IClusterBindMember* member : root->AllInChildren<IClusterBindMember>(Search::IncludeInactive))
    candidates_.emplace_back(member);
}

// ---- What the rope meets ---------------------------------------------------------------------------

Sim::CylinderSurface GrassBundleRegion::GetHitSurface() {
  if (exhausted_ || roundBound_) return Sim::CylinderSurface::OutOfReach();
  return {armedCenter_, Up, armedRadius_, hitHeight};
}

Sim::CylinderSurface GrassBundleRegion::GetWrapSurface(const Sim::WrapSurfaceQuery& query) {
  if (!Latch(query)) return Sim::CylinderSurface::OutOfReach();
  return {gatherCenter_, Up, latchedBundleRadius_, latchedWrapHeight_};
}

// Two ropes never tie the same grass, and none ties what another has taken.
bool GrassBundleRegion::Latch(const Sim::WrapSurfaceQuery& query) {
  // The first query of a round fixes the geometry. Later ones must bring exactly the same hit
  // point, since nothing else tells the ropes apart.
  if (!latched_) {
    if (exhausted_) return false;
    hitPoint_ = query.hitPoint;
    Gather(query.hitPoint, query.cordLength);
  }
  return latched_ && query.hitPoint == hitPoint_;
}

// One alone is bound by the grass itself.
std::vector<IClusterBindMember*> GrassBundleRegion::HandOver(const Sim::WrapSurfaceQuery& query) {
  std::vector<IClusterBindMember*> members;
  if (latched_ || exhausted_) return members;
  // Must be set before Latch, because Gather reads the flag and keeps it only for two or more
  // members. With one member the list comes back empty, but the round is latched and
  // GetWrapSurface answers for this hit point.
  isBundled_ = true;
  if (Latch(query) && isBundled_)
    for (const auto& member : sweptMembers_) members.push_back(member.get());
  return members;
}

void GrassBundleRegion::Gather(Vec3 hitPoint, float cordLength) {
  constexpr float wholeAreaMargin = 0.05f;  // m, so that no blade at the edge is left
  gatherRadius_ = GrassGatherMath::GatherRadius(cordLength, gatherRadiusFactor, minGatherRadius, maxGatherRadius);
  // With the default factor a cord of 3 m reaches 1.5 m, so a patch armed at 1.5 m or less is
  // taken whole, round its own centre.
  const bool wholeArea = GrassGatherMath::ShouldGatherWholeArea(cordLength, gatherRadiusFactor, armedRadius_);
  aimCenter_ = wholeArea ? armedCenter_
                         : GrassGatherMath::GatherCenter(hitPoint, armedCenter_, gatherRadius_, gatherCenterInsetFactor,
                                                         armedRadius_, bundleRadius);
  // The sweep tests against aimCenter_ and gatherRadius_, so both have to be set by now.
  SweepMembers();
  isBundled_ = isBundled_ && sweptMembers_.size() > 1;

  std::vector<float> masses, radii;
  std::vector<Vec3> positions;
  for (const auto& member : sweptMembers_) {
    masses.push_back(member->ClusterTotalMass());
    radii.push_back(member->ClusterBodyRadius());
    positions.push_back(member->ClusterAnchorBody()->Position());
  }
  // A bundle gets no core: its centre is the weighted mean of grass and members, and its radius
  // reaches round them all, up to maxBundleRadius.
  const int core =
      isBundled_ ? -1 : GrassGatherMath::SelectCoreIndex(masses, grassEffectiveMass, coreMassRatio, coreDominanceRatio);
  gatherCenter_ =
      GrassGatherMath::MassWeightedCenter(aimCenter_, grassEffectiveMass, masses, positions, core, coreSnap01);
  latchedWrapHeight_ = wrapHeight;
  coreMember_ = nullptr;
  coreBodyRadius_ = 0;
  if (core >= 0) {
    coreMember_ = sweptMembers_[static_cast<std::size_t>(core)];
    coreBodyRadius_ = radii[static_cast<std::size_t>(core)];
    latchedWrapHeight_ = std::max(wrapHeight, coreMember_->ClusterBodySurface().height);
  }

  // Zeroed before the event, so that a pack radius from the last round can't leak in; one set
  // after the event no longer changes this round's sheaf. latched_ is set before it too, so a
  // query from within a listener doesn't gather again.
  roundPackRadius_ = 0;
  roundActive_ = latched_ = true;
  GatherLatchedEvent(gatherCenter_, gatherRadius_ + (wholeArea ? wholeAreaMargin : 0));  // may tell the pack radius

  // With the defaults a pack radius of 0.3 m gives 0.36 m, while 0.1 m gives only 0.16 m and
  // leaves the sheaf at 0.21 m. With a core this value isn't used.
  const float packed = roundPackRadius_ > 0 ? std::max(bundleRadius, roundPackRadius_ + coilStandoff) : bundleRadius;
  latchedBundleRadius_ =
      core >= 0 ? GrassGatherMath::CoreBundleRadius(coreBodyRadius_, coilStandoff, maxBundleRadius)
                : GrassGatherMath::BundleRadius(packed, gatherCenter_, positions, radii, coilStandoff, maxBundleRadius);
}

void GrassBundleRegion::SweepMembers() {
  sweptMembers_.clear();
  if (!sweepBindables) return;
  for (const auto& member : candidates_)
    if (member && IsSwept(*member)) sweptMembers_.push_back(member);
}

bool GrassBundleRegion::IsSwept(IClusterBindMember& member) const {
  const auto* component = dynamic_cast<const Component*>(&member);
  const Rigidbody* body = member.ClusterAnchorBody();
  if (!body || (component && !component->IsActiveAndEnabled())) return false;
  const auto* target = dynamic_cast<const IBindable*>(&member);
  // A member that is bindable itself stays out while another rope has bound or claimed it.
  if (target && (target->IsBound() || BindClusterRegistry::IsClaimed(target))) return false;
  return member.AcceptsClusterAxis(Up, sweepAxisToleranceDeg) &&
         GrassGatherMath::IsBodyGathered(body->Position(), member.ClusterBodySurface().radius, armedCenter_,
                                         armedRadius_, aimCenter_, gatherRadius_);
}

// ---- The bind ----------------------------------------------------------------------------------------

SceneObject* GrassBundleRegion::AttachRoot() {
  // Made at the first request and kept for the round. OnBound takes over the core's own root only
  // if none exists yet, so an earlier call decides where the rope hangs.
  if (!attachRoot_) attachRoot_ = &CoilAnchor::Make(sheafRoot ? *sheafRoot : Owner());
  return attachRoot_.get();
}

void GrassBundleRegion::OnWrapCoverage(const Sim::WrapCoverage& coverage) {
  coverage_ = GrassGatherMath::Band{coverage.zMin, coverage.zMax};
}

void GrassBundleRegion::OnBindReactionCue() {
  if (!std::exchange(reactionCued_, true)) GatherReactionEvent();
}

void GrassBundleRegion::OnBound(Vec3 /*hitPoint*/, Vec3 /*impactVelocity*/, Vec3 /*wrapSpinWorld*/) {
  if (std::exchange(roundBound_, true)) return;
  if (auto* core = dynamic_cast<IBindable*>(coreMember_.get()); core && !attachRoot_) attachRoot_ = core->AttachRoot();
  GatherBoundEvent();
  // Unlike the flags of the round, wasBound_ survives ForgetRound: boundEvent_ goes out once in
  // the patch's life, and DropOut reports no forfeit after any bind.
  if (!std::exchange(wasBound_, true)) boundEvent_(*this);
}

// ---- From round to round -------------------------------------------------------------------------------

void GrassBundleRegion::SetRoundSheaf(SceneObject* sheaf) {
  if (!sheaf) return;
  sheafRoot = sheaf;
  // An anchor made under the former sheaf is let go, so that the next AttachRoot makes one under
  // the new sheaf.
  attachRoot_ = nullptr;
}

// The centres, the gather radius and the latched sizes keep their values, so their getters show
// the last round until the next Gather.
void GrassBundleRegion::ForgetRound() {
  coverage_.reset();
  isBundled_ = reactionCued_ = roundActive_ = roundBound_ = latched_ = false;
  attachRoot_ = nullptr;
  sweptMembers_.clear();
  coreMember_ = nullptr;
  coreBodyRadius_ = roundPackRadius_ = 0;
}

void GrassBundleRegion::ClearRound(std::span<const Vec3> remainingRoots) {
  ForgetRound();
  if (exhausted_) return;  // where it burns stays as it is
  const auto left = GrassGatherMath::RemainingArea(remainingRoots, patchRadius, remainingAimMargin);
  if (!left) {
    DropOut();
    exhausted_ = true;
    return;
  }
  armedCenter_ = left->center;
  armedRadius_ = left->radius;
}

// Nobody can tie it any more, and nobody has.
void GrassBundleRegion::DropOut() {
  if (!wasBound_) GimmickVehicleKit::NotifyForfeitIn(this, this, ForfeitReasons::Other);
}

void GrassBundleRegion::RetireExternally() {
  if (exhausted_) return;
  DropOut();
  exhausted_ = true;
  ForgetRound();
  // A patch that ran bare in ClearRound keeps its last armed radius; only a retired one reports 0.
  armedRadius_ = 0;
}

}  // namespace Doduva::Bola
