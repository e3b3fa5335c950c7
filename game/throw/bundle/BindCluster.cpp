/*
 * Holds several members in one rope and works out where the rope's frame lies while they move.
 * Create puts the cluster on a scene object of its own and hands it the plan; Take stores that,
 * notes how the members stand and settles how they are bound. From then on PresentFrame carries
 * the planned frame along with the members' averaged pose, as far as FollowedPose allows, which
 * depends on the pillar and on whether the joints exist yet. The static rules at the end work on
 * their arguments alone.
 */
#include "game/throw/bundle/BindCluster.h"

#include <algorithm>
#include <numeric>

#include "engine/physics/Joint.h"
#include "engine/physics/Rigidbody.h"
#include "game/levels/LevelFx.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/bundle/HeadsApart.h"
#include "game/throw/targets/IPersonTarget.h"

namespace Doduva::Bola {

COMPONENT(BindCluster);

BindCluster::BindCluster() = default;
BindCluster::~BindCluster() = default;

// ---- Creation -----------------------------------------------------------------------------------

BindCluster& BindCluster::Create(const Plan& plan) {
  auto* object = new SceneObject("BindCluster");
  object->SetPosition(plan.axisBase);
  LevelFx::Adopt(object);
  auto& cluster = object->Add<BindCluster>();
  cluster.Take(plan);
  object->Add<HeadsApart>();
  return cluster;
}

void BindCluster::Take(const Plan& plan) {
  config_ = plan.config;
  pillar_ = plan.pillar;
  members_ = plan.members;
  axisBase_ = plan.axisBase;
  axis_ = DirectionOr(plan.axis, Up);
  const Vec3 converge = ProjectOnPlane(plan.convergeDirection, axis_);
  // A direction that runs almost along the axis leaves nothing across it to normalise; zero then
  // stands for no direction.
  convergeDir_ = LengthSquared(converge) > 1e-6f ? Normalize(converge) : Zero;
  wrapFrame_ = plan.wrapFrame;
  // Before RememberTurns, which goes through the ties and takes the member of the same index for
  // each.
  ties_.resize(members_.size());
  RememberTurns();

  if (!HasPillar()) {
    AddAnchorBody();
    std::vector<Vec3> hips;
    for (const Ref<IClusterBindMember>& member : members_)
      if (const Rigidbody* body = TryGetAnchor(member)) hips.push_back(body->Position());
    legCinch_ = plan.wishes.legCinch && IsLegBand(wrapFrame_, hips, LegBandMargin);
  }
  // Settled first, since it rules out converging; the leg cinch has to be known by then as well.
  boundAtWrapEnd_ = ResolveBoundAtWrapEnd(plan.wishes.boundAtWrapEnd, HasPillar());
  convergeBind_ = !boundAtWrapEnd_ && ResolveConvergeBind(plan.wishes.convergeBind, HasPillar(), legCinch_);
}

void BindCluster::AddAnchorBody() {
  anchorBody_ = &Owner().Add<Rigidbody>();
  anchorBody_->SetKinematic(true);
  anchorBody_->SetUseGravity(false);  // the members carry it, and with it the rope, which would slip down on them
}

// ---- What it is ---------------------------------------------------------------------------------

bool BindCluster::UsesBeamAnchor() const { return HasPillar() && !IsVerticalAxis(axis_); }

bool BindCluster::IsVerticalAxis(Vec3 axis, const BolaConfig& config) {
  // Measured against up and down alike, so an axis that points the other way counts the same: 175
  // degrees from up is 5 from down.
  return std::min(Angle(axis, Up), Angle(axis, -Up)) <= config.clusterAnchorVerticalEpsDeg;
}

// Never goes back: after 0.6 a 0.4 changes nothing.
void BindCluster::SetProgress(float progress01) { progress01_ = std::max(progress01_, Clamp01(progress01)); }

Rigidbody* BindCluster::TryGetAnchor(const Ref<IClusterBindMember>& member) {
  return member ? member->ClusterAnchorBody() : nullptr;
}

// The body that joins the members swings among them, but the rope lies on the members: on people, where there are any.
// A can may slip out of it, but whoever is tied to one must be seen in it.
Pose BindCluster::RidingPose() const {
  Vec3 middle{}, peoplesMiddle{};
  Quat turn(0, 0, 0, 0);
  float bodies = 0, people = 0;
  for (std::size_t i = 0; i < ties_.size(); ++i) {
    const Rigidbody* body = TryGetAnchor(members_[i]);
    if (!body) continue;
    const Quat turned = body->Owner().Rotation() * ties_[i].unturn;  // as it is drawn, also between two physics steps
    // A quaternion and its negative are the same turn, but would cancel out in the sum. Each is
    // flipped to the side of the sum so far, which is then normalised to a mean.
    turn += glm::dot(turn, turned) < 0 ? -turned : turned;
    middle += body->Owner().Position();
    ++bodies;
    if (!dynamic_cast<const IPersonTarget*>(members_[i].get())) continue;
    peoplesMiddle += body->Owner().Position();
    ++people;
  }
  // Without a body there is nothing to average, and the zero quaternion can't be normalised.
  if (bodies == 0) return {Owner().Position(), Owner().Rotation()};
  return {people > 0 ? peoplesMiddle / people : middle / bodies, glm::normalize(turn)};
}

// From now on the frame rides along from where it lies.
void BindCluster::RememberTurns() {
  for (std::size_t i = 0; i < ties_.size(); ++i)
    if (const Rigidbody* body = TryGetAnchor(members_[i])) {
      ties_[i].unturn = Inverse(body->Rotation());
      ties_[i].caughtAt = body->Position();
    }
  // Last, because RidingPose reads the turns stored just above. Later poses are compared with this
  // one.
  framePose_ = RidingPose();
}

// The members' pose, as far as the frame goes along with it.
Pose BindCluster::FollowedPose() const {
  Pose now = RidingPose();
  // Once joined without a pillar, the frame goes along wholly. Before that it takes over the
  // members' turn, but shifts along the axis only. At a pillar it stays put, except that it sinks
  // with the members round an upright one until the joints exist: if they drop by 0.3 and drift
  // sideways by 0.2, it drops by 0.3.
  if (jointsCreated_ && !HasPillar()) return now;
  const Vec3 along = Project(now.position - framePose_.position, axis_);
  if (!HasPillar()) return {framePose_.position + along, now.rotation};            // still gathering round it
  const bool isSinking = IsVerticalAxis(axis_) && !jointsCreated_ && along.y < 0;  // who cowers takes the rope along
  return isSinking ? Pose{framePose_.position + along, framePose_.rotation} : framePose_;
}

Sim::ClusterWrapFrame BindCluster::PresentFrame() const {
  const Pose now = FollowedPose();
  const Quat turn = now.rotation * Inverse(framePose_.rotation);
  // The base point is expressed in the remembered pose and read out in the present one; while the
  // two are equal, the planned frame comes out unchanged.
  return {now.ToWorld(framePose_.ToLocal(wrapFrame_.basePoint)), turn * wrapFrame_.axis, wrapFrame_.height,
          turn * wrapFrame_.refU, wrapFrame_.zRows};
}

// ---- Rules by themselves ------------------------------------------------------------------------

bool BindCluster::IsLegBand(const Sim::ClusterWrapFrame& frame, std::span<const Vec3> hips, float margin) {
  if (frame.RowCount() == 0 || hips.empty()) return false;
  // Mean height of the rope's rows over the base point, set against that of the hips along the
  // same axis. Rows at 0.3 and 0.5 give 0.4, which with hips at 0.9 and a margin of 0.1 is a leg
  // band.
  const float band =
      std::accumulate(frame.zRows->begin(), frame.zRows->end(), 0.0f) / static_cast<float>(frame.RowCount());
  float hipsAt = 0;
  for (const Vec3 one : hips) hipsAt += Dot(one - frame.basePoint, frame.axis) / static_cast<float>(hips.size());
  return band < hipsAt - margin;
}

bool BindCluster::ResolveBoundLegPull(bool legCinch, bool boundAtWrapEnd, float elapsed, float duration) {
  return legCinch && boundAtWrapEnd && elapsed >= 0 && elapsed < duration;
}

// At which so many bodies stand in a ring and touch.
float BindCluster::BoundConvergeGoalRadius(float bodyRadius, int memberCount, float margin) {
  // A lone body has no ring, and sin(Pi) would blow the radius up. Infinity makes
  // BoundConvergeTarget leave it where it is.
  if (bodyRadius <= 0 || memberCount <= 1) return Infinity;
  // Neighbours' centres are two body radii apart: four bodies of 0.2 stand at about 0.283 from the
  // middle, two at 0.2.
  return bodyRadius / std::sin(Pi / static_cast<float>(memberCount)) + std::max(margin, 0.0f);
}

Vec3 BindCluster::BoundConvergeTarget(Vec3 from, Vec3 localAxis, float goalRadius) {
  const Vec3 radial = ProjectOnPlane(from, DirectionOr(localAxis, Up));
  const float distance = Length(radial);
  // Only ever inwards, and the place along the axis stays. From 1 m out with a goal of 0.4, 0.6 of
  // the radial is taken off.
  return distance > 1e-4f && distance > goalRadius ? from - radial * (1 - goalRadius / distance) : from;
}

float BindCluster::BoundConvergeProgress(float elapsed, float duration) {
  return duration > 0 ? SmoothStep01(elapsed / duration) : 1;
}

float BindCluster::ResolvePullBalanceTarget(bool settling, bool convergeBind, float duringPull, float duringSettle,
                                            float convergeDuringSettle) {
  if (!settling) return duringPull;
  return convergeBind ? convergeDuringSettle : duringSettle;
}

float BindCluster::StepConvergeCalmTime(float calmTime, float maxRadialSpeed, float maxHipsRadius, float speedThreshold,
                                        float radiusThreshold, float dt) {
  // Counts unbroken calm: a single step that is too fast or too wide starts it again from 0.
  return maxRadialSpeed < speedThreshold && maxHipsRadius <= radiusThreshold ? calmTime + std::max(dt, 0.0f) : 0;
}

Vec3 BindCluster::ResolveLegPullAccel(Vec3 radial, Vec3 radialVelocity, float rest, float kp, float kd,
                                      float maxAccel) {
  const float distance = Length(radial);
  const Vec3 out = distance > 1e-4f ? radial / distance : Zero;
  // A damped spring towards the rest distance: at 0.5 with a rest of 0.3 and a kp of 40 it pulls
  // inwards with 8, and nearer than the rest it pushes out. On the axis itself there is no
  // direction, so the damping alone acts.
  return ClampLength(out * (-kp * (distance - rest)) - radialVelocity * kd, std::max(maxAccel, 0.0f));
}

float BindCluster::ResolveRollBalanceFloor(bool legCinch, float legCinchRollBalanceFloor) {
  // -1 stands for no floor, whether the legs aren't cinched or the setting is negative.
  return legCinch && legCinchRollBalanceFloor >= 0 ? std::min(legCinchRollBalanceFloor, 1.0f) : -1;
}

}  // namespace Doduva::Bola
