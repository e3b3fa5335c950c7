/*
 * Settles at the first request for a surface whether the throw winds one target or a bundle, and
 * keeps to that for the rest of the throw. TryProvideWrapSurface is what fills cluster_ and
 * pillar_; the overrides, the settling, the members and the attach root read them and answer as
 * for a single target until then. The questions about strokes along a person work from the targets
 * and the config alone and change nothing, so they can be asked before any bundle exists. Progress
 * and the bound shot are passed on to the cluster, if there is one.
 */
#include "game/throw/BolaShotContext.h"

#include <algorithm>

#include "engine/core/SceneObject.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Rigidbody.h"
#include "game/people/body/RagdollPartId.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/IBundleSource.h"
#include "game/throw/targets/IRopedPerson.h"
#include "game/throw/targets/WrapTargetGate.h"

namespace Doduva::Bola {

BolaShotContext::BolaShotContext(std::shared_ptr<const BolaConfig> config, Targets targets, float cordLength,
                                 ClusterWishes wishes)
    : config_(std::move(config)), targets_(std::move(targets)), cordLength_(cordLength), wishes_(wishes) {}

IBindable* BolaShotContext::Target(int id) const {
  return id >= 0 && id < static_cast<int>(targets_.size()) ? targets_[static_cast<std::size_t>(id)].get() : nullptr;
}

// ---- The surface to wind on --------------------------------------------------------------------------------

std::optional<Sim::CylinderSurface> BolaShotContext::TryProvideWrapSurface(int targetId,
                                                                           const Sim::WrapSurfaceQuery& query) {
  IBindable* hit = Target(targetId);
  if (!hit) return std::nullopt;
  if (!clusterAttempted_) {
    // Set before the tests, so a query for a single target or a config without bundles uses up the
    // one attempt, too, and the throw can't turn into a bundle halfway.
    clusterAttempted_ = true;
    if (config_ && config_->clusterBindEnabled && !query.singleOnly) TryFormCluster(*hit, query);
  }
  if (cluster_) return cluster_->ComposeSurface();

  Sim::WrapSurfaceQuery now = query;
  const auto* person = dynamic_cast<const IRopedPerson*>(hit);
  if (const auto body =
          person ? person->TryGetPartPose(static_cast<int>(ActiveRagdoll::RagdollPartId::Hips)) : std::nullopt) {
    if (!bodyAtHit_) bodyAtHit_ = body;
    const Quat turn = body->rotation * Inverse(bodyAtHit_->rotation);
    // Takes a point from where it was at the first question to where the body has carried it
    // since. Hips that went from (0, 1, 0) to (0, 1, 2) without turning give (0, 0, 2); with a
    // turn, the old hips still land on the new ones. The first question itself gives no move.
    now.moved = {body->position - turn * bodyAtHit_->position, turn};
  }
  return hit->GetWrapSurface(now);
}

void BolaShotContext::TryFormCluster(IBindable& hit, const Sim::WrapSurfaceQuery& query) {
  if (auto* source = dynamic_cast<IBundleSource*>(&hit)) {
    if (const Members members = source->HandOver(query); !members.empty()) {
      FormCluster(hit, query, {.members = members});
      memberBindables_.insert(memberBindables_.begin(), &hit);
    }
    // Even with nobody handed over, a source isn't planned as an ordinary target; it is then wound
    // alone.
    return;
  }
  const std::optional<ClusterPlan> plan = PlanCluster(hit, query.hitPoint, query.desiredAxis);
  if (!plan) return;
  pillar_ = plan->pillar;
  FormCluster(hit, query, *plan);
}

bool BolaShotContext::IsTiltBlendCluster() const {
  // The cluster is asked for a pillar as well, because pillar_ stays null for a bundle handed over
  // by a source.
  return cluster_ && !pillar_ && !cluster_->HasPillar() && !cluster_->LegCinch() && !cluster_->UsesBeamAnchor();
}

// Slanted coils run up and down the bodies, so the outline must be known there, too.
void BolaShotContext::ExtendClusterRowsForTiltBlend(IBindable& hit) {
  auto* member = dynamic_cast<IClusterBindMember*>(&hit);
  if (!member) return;
  const Sim::ClusterWrapFrame& frame = cluster_->WrapFrame();
  const Sim::CylinderSurface body = member->ClusterBodySurface();
  // Both ends are measured along the frame's axis from its base. A body lying against that axis
  // has its top below its foot, hence the min and max. A body from 0 to 1.8 m asks for rows from
  // 0.45 to 1.8.
  const float foot = Dot(body.basePoint - frame.basePoint, frame.axis),
              top = foot + body.height * Dot(body.axis, frame.axis);
  const float lo = std::min(foot, top), hi = std::max(foot, top);
  cluster_->ReplaceWrapRows(
      ExtendZRows(frame.zRows, lo + (hi - lo) * TiltBlendRowsFromFeetFrac, hi, 0, frame.height, TiltBlendRowStep));
}

Sim::SharedRow BolaShotContext::ExtendZRows(Sim::SharedRow rows, float lo, float hi, float minZ, float maxZ,
                                            float maxStep) {
  if (!rows || rows->empty() || maxStep <= 0) return rows;
  const float first = rows->front(), last = rows->back();
  lo = Clamp(lo, minZ, maxZ);
  hi = Clamp(hi, minZ, maxZ);
  // Rows from 0.5 to 1, asked to reach 0.2 to 1.3 in steps of at most 0.12, need ceil(0.3 / 0.12)
  // = 3 more on either side: 0.2, 0.3, 0.4 and 1.1, 1.2, 1.3. The old rows must be ascending and
  // are kept; a narrower range takes none away.
  const int below = lo < first - 1e-4f ? CeilToInt((first - lo) / maxStep) : 0;
  const int above = hi > last + 1e-4f ? CeilToInt((hi - last) / maxStep) : 0;
  if (below == 0 && above == 0) return rows;

  std::vector<float> more;
  for (int i = 0; i < below; ++i) more.push_back(lo + (first - lo) * static_cast<float>(i) / static_cast<float>(below));
  more.insert(more.end(), rows->begin(), rows->end());
  for (int i = 1; i <= above; ++i)
    more.push_back(last + (hi - last) * static_cast<float>(i) / static_cast<float>(above));
  return std::make_shared<const std::vector<float>>(std::move(more));
}

// ---- How a bundle is wound ------------------------------------------------------------------------------------

std::optional<Sim::WrapOverrides> BolaShotContext::TryProvideWrapOverrides(int /*targetId*/) const {
  if (!cluster_ || !config_ || config_->clusterWrapTurns <= 0) return std::nullopt;
  return BuildWrapOverrides(*config_, {cluster_->HasPillar(),
                                       cluster_->UsesBeamAnchor(),
                                       {cluster_->LegCinch(), cluster_->ConvergeBind(), cluster_->BoundAtWrapEnd()}});
}

Sim::WrapOverrides BolaShotContext::BuildWrapOverrides(const BolaConfig& config, const ClusterKind& kind) {
  // A pillar overrules all three wishes, and being bound at the wrap's end overrules converging.
  const bool boundAtWrapEnd = kind.wishes.boundAtWrapEnd && !kind.hasPillar;
  const bool converges = kind.wishes.convergeBind && !kind.hasPillar && !boundAtWrapEnd;
  const bool legCinch = kind.wishes.legCinch && !kind.hasPillar;

  Sim::WrapOverrides wrap;
  wrap.turnsPerSide = config.clusterWrapTurns * 0.5f;
  wrap.coilSpacing = kind.usesBeam ? config.clusterAnchorCoilSpacing : config.clusterCoilSpacing;
  const auto settle = [&wrap](float least, float most) {
    wrap.minSettleDuration = least;
    wrap.settleDuration = most;
    return wrap;
  };
  // Must come before the plain leg cinch, which would catch this pair otherwise.
  if (legCinch && boundAtWrapEnd) {
    const float whole = std::max(config.clusterBoundLegSettleDuration, 0.0f);
    return settle(whole, whole);
  }
  if (legCinch) return settle(config.clusterLegCinchSettleMinDuration, config.clusterLegCinchSettleDuration);
  if (converges) return settle(config.clusterConvergeSettleMinDuration, config.clusterConvergeSettleDuration);
  if (kind.hasPillar || !config.clusterMembersOnlyRollEnabled)
    return settle(config.clusterSettleMinDuration, config.clusterSettleDuration);
  return settle(0, 0);  // it hops at once
}

bool BolaShotContext::TrySettleConverged(int /*targetId*/) const { return cluster_ && cluster_->IsSettleConverged(); }

// ---- Strokes along a person ---------------------------------------------------------------------------------------

std::optional<BolaShotContext::Person> BolaShotContext::AcceptingPerson(int id) const {
  // None unless the target is there, is a roped person, passes the gate and knows its body's axis.
  // A config is required, too, so callers may use config_ once they have a person.
  IBindable* target = Target(id);
  if (!config_ || !target || !dynamic_cast<IRopedPerson*>(target) || !WrapTargetGate::Accepts(*target))
    return std::nullopt;
  auto* member = dynamic_cast<IClusterBindMember*>(target);
  const auto body = member ? member->TryGetClusterBodyAxis() : std::nullopt;
  if (!body) return std::nullopt;
  return Person{*target, body->axis};
}

bool BolaShotContext::IsStandingRagdoll(int id) const {
  const std::optional<Person> person = AcceptingPerson(id);
  return person && !person->target.IsBound() &&
         IsStandingForClampWrap(person->axis, config_->clusterMemberAxisToleranceDeg);
}

bool BolaShotContext::IsStandingForClampWrap(Vec3 bodyAxis, float toleranceDeg) {
  return LengthSquared(bodyAxis) > 1e-8f && Angle(bodyAxis, Up) <= toleranceDeg;
}

// The strict counterpart of standing: at a tolerance of 35 degrees an axis 35 off still stands and
// one 36 off is down. An axis of no length is neither.
bool BolaShotContext::IsDownedForWrap(Vec3 bodyAxis, float toleranceDeg) {
  return LengthSquared(bodyAxis) > 1e-8f && Angle(bodyAxis, Up) > toleranceDeg;
}

// Unlike with the standing, a person already bound still counts here.
bool BolaShotContext::IsDownedWrapTarget(int targetId, Vec3 /*hitPoint*/, Vec3 /*axis*/) const {
  const std::optional<Person> person = AcceptingPerson(targetId);
  return person && IsDownedForWrap(person->axis, config_->clusterMemberAxisToleranceDeg);
}

bool BolaShotContext::IsVerticalLoopTarget(int targetId, Vec3 /*hitPoint*/, Vec3 /*axis*/) const {
  return IsStandingRagdoll(targetId);
}

bool BolaShotContext::IsClampWrapTarget(int targetId, Vec3 hitPoint, Vec3 axis) const {
  if (!IsStandingRagdoll(targetId)) return false;
  // A trial plan tells whether a bundle would form round this hit; if so, the person wouldn't be
  // bound alone. The target can't be null after IsStandingRagdoll.
  return !config_->clusterBindEnabled || !PlanCluster(*Target(targetId), hitPoint, axis);
}

// ---- For the bola's view --------------------------------------------------------------------------------------------

std::span<const Ref<IBindable>> BolaShotContext::ResolveMembers(int hitTargetId) {
  if (cluster_ || pillar_) return memberBindables_;
  // Kept in a member because the returned span points at it; a target that has gone gives an empty
  // span.
  single_ = Target(hitTargetId);
  return {&single_, single_ ? 1u : 0u};
}

SceneObject* BolaShotContext::ResolveAttachRoot(IBindable* hitTarget) const {
  if (!cluster_) return hitTarget ? hitTarget->AttachRoot() : nullptr;
  // Without a pillar the cast yields null, and the rope hangs below the bundle's own root.
  auto* pillar = dynamic_cast<IBindable*>(pillar_.get());
  return pillar ? pillar->AttachRoot() : &cluster_->AttachRoot();
}

void BolaShotContext::NotifyProgress(float progress01) {
  if (cluster_) cluster_->SetProgress(progress01);
}

void BolaShotContext::NotifyBoundBeforeFanout(Vec3 flightVelocity, bool elementShot) {
  if (!cluster_) return;
  // Velocity and element are handed over first, so the cluster has them when it makes its joints.
  cluster_->SetBoundShot(flightVelocity, elementShot);
  cluster_->CreateJoints();
}

}  // namespace Doduva::Bola
